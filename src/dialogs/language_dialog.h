// TFormStdSpracheSelect: lets the user choose the languages of the interface, the data and the documents.
#pragma once

#include "frame/arv_form.h"

QIcon GetLanguageFlag(const QString& code);  // a globe for a language without one

// "OK" stores them in the configuration; the caller changes the language of the windows.
class TFormStdSpracheSelect : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormStdSpracheSelect(TArvForm* owner);

    void SetDatabaseVisible(bool isVisible);       // it is at first
    void SetDocumentationVisible(bool isVisible);  // never where the catalogue has no use for it

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    class TLanguageRow;

    void StoreLanguages();

    TLanguageRow* m_interface;
    TLanguageRow* m_data;
    TLanguageRow* m_documents;
};

QIcon FlagOfInterfaceLanguage(const TArvForm& form, const QString& code);  // that of its language library
