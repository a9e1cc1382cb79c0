/*
 * Shows one document in a free window with the viewer that suits its file. ShowDocumentSingle
 * makes the window, lets LoadDocument fill it and shows it if that worked. The shortcuts act on
 * the viewer held at that moment, and do nothing without one.
 */
#include "documents/single_document_window.h"

#include "documents/document_files.h"
#include "documents/document_viewer.h"
#include "documents/external_documents.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/looks.h"

#include <QScreen>
#include <QShortcut>

TFormShowDokuSingle::TFormShowDokuSingle(TNqForm* owner) : TArvForm(owner)
{
    setObjectName("FormShowDokuSingle");
    setAttribute(Qt::WA_DeleteOnClose);
    // Qt doesn't count this window among those that keep the program running.
    setAttribute(Qt::WA_QuitOnClose, false);
    SetCaption("!!Zusätzliche Information");
    HelpContext = documentsHelpContext;
    resize(QSize(Scaled(900), Scaled(1000)).boundedTo(screen()->availableSize() * 0.9));
    new QShortcut(QKeySequence::Cancel, this, this, &QWidget::close);
    addAction({}, QKeySequence::Back, this, [this] {
        if (m_documentForm)
            m_documentForm->ReturnToLink();
    });
    new QShortcut(QKeySequence::Print, this, this, [this] {
        if (m_documentForm)
            m_documentForm->Print();
    });
}

bool TFormShowDokuSingle::LoadDocument(const QString& fileName, const QString& language,
                                       const QString& target)
{
    // Set to null before the early returns below, so that no shortcut reaches a deleted viewer.
    delete std::exchange(m_documentForm, nullptr);
    if (!DocumentFileExists(fileName)) {
        ShowErrorMessage(DocumentNotFoundText(fileName));
        return false;
    }
    m_documentForm = ChooseDocumentViewer(*this, fileName);
    if (!m_documentForm) {
        OpenCatalogueDocumentExternally(GetConfig(), fileName);
        return false;
    }
    m_documentForm->EmbedInto(this);
    m_documentForm->LoadFile(fileName, language);
    // The target can be looked up once the file is loaded.
    m_documentForm->GoToTarget(target);
    m_documentForm->setFocus();
    return true;
}

void ShowDocumentSingle(TArvForm& asker, const QString& fileName, const QString& language,
                        const QString& target, const QString& title)
{
    TArvForm* mainForm = &asker;
    while (mainForm->OwnerForm())
        mainForm = mainForm->OwnerForm();
    // Owned here until it is shown: if loading fails or throws, the window goes unseen. After
    // release(), closing deletes it.
    auto window = std::make_unique<TFormShowDokuSingle>(mainForm);
    if (!title.isEmpty())
        window->SetCaption(title);
    if (window->LoadDocument(fileName, language, target))
        window.release()->show();
}
