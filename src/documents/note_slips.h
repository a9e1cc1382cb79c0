// TNoteSlips: notices that a few keys have taken the place of a note's text, and still has that text. With
// all of it selected, one wrong key replaces it.
#pragma once

#include "database/notes.h"

class TNoteSlips
{
public:
    void Begin(const TNoteContent& note);          // what the user has found or left on purpose
    void Follow(const TNoteContent& typed);        // after each key
    void StoredInPause(const TNoteContent& note);  // nobody has decided anything

    bool IsTextLost(const TNoteContent& typed) const;
    void PutTextBack(TNoteContent& typed) const;

private:
    bool IsTitleLost(const TNoteContent& typed) const;

    QString m_title;
    QString m_text;
};
