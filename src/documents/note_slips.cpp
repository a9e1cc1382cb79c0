#include "documents/note_slips.h"

// Whoever writes more than that means it. What is shorter and has only just been written may go again
// unasked.
static constexpr qsizetype slip = 20;

// The next state of affairs is often told in fewer words: "Seal ordered".
static bool IsNearlyGone(const QString& text, const QString& typed)
{
    return typed.size() < slip && 4 * typed.size() < text.size();
}

void TNoteSlips::Begin(const TNoteContent& note)
{
    m_title = note.title;
    m_text = note.text;
}

void TNoteSlips::Follow(const TNoteContent& typed)
{
    const auto follow = [](QString& text, const QString& now) {
        if (now.size() >= std::max(slip, text.size()))
            text = now;
    };
    follow(m_title, typed.title);
    follow(m_text, typed.text);
}

void TNoteSlips::StoredInPause(const TNoteContent& note)
{
    if (note.title.size() >= slip)
        m_title = note.title;
    if (note.text.size() >= slip)
        m_text = note.text;
}

bool TNoteSlips::IsTextLost(const TNoteContent& typed) const
{
    return IsNearlyGone(m_text, typed.text) || IsTitleLost(typed);
}

// A short note may have nothing but a title.
bool TNoteSlips::IsTitleLost(const TNoteContent& typed) const
{
    return typed.text.isEmpty() && IsNearlyGone(m_title, typed.title);
}

void TNoteSlips::PutTextBack(TNoteContent& typed) const
{
    if (IsTitleLost(typed))  // first, since it counts only while there is no text
        typed.title = m_title;
    if (IsNearlyGone(m_text, typed.text))
        typed.text = m_text;
}
