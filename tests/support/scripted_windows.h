// TScriptedWindows: answers modal windows from a script, so that no test waits for a user.
#pragma once

#include <QStringList>
#include <QWidget>
#include <deque>
#include <functional>

// Works while it lives; then the script that was there before it goes on. Windows take their answers in the
// order in which they appear. A window without an answer and an answer without a window fail the test.
class TScriptedWindows : public QObject
{
public:
    explicit TScriptedWindows(QObject* parent = nullptr);
    ~TScriptedWindows() override;

    using TAnswer = std::function<void(QWidget& window)>;
    void Answer(const TAnswer& answer) { m_answers.push_back(answer); }
    void Press(int modalResult);       // the button of a message box
    void Type(const QString& text);    // into an input dialog, then Enter
    void Choose(const QString& file);  // in a file dialog

    QStringList TakeTexts()
    {
        return std::exchange(m_texts, {});
    }  // of the message boxes since the last call

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void AnswerWindow(QWidget& window);

    TScriptedWindows* m_before;
    std::deque<TAnswer> m_answers;
    QStringList m_texts;
};

int RunWindowTests(int argc,
                   char** argv);  // RunTests with windows; a test that expects some has its own script
