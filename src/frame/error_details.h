// TFormNqErrorDetails: shows the errors of a cascade, and saves them as a log.
#pragma once

#include "foundation/system/error_cascade.h"
#include "foundation/system/user_prompts.h"
#include "frame/arv_form.h"

struct TErrorDetailsOptions
{
    QString folder = {};  // where the log is saved at first, and its name
    QString fileName = {};
    QString caption = {};
};

// A message box with the text and that of the exception, from which a button leads to the details.
void ReportWithDetails(const TNqErrorCascade& cascade, const QString& message,
                       const std::exception* exception = nullptr, TPromptKind kind = TPromptKind::Error,
                       const TErrorDetailsOptions& options = {});
void ShowErrorDetails(const TNqErrorCascade& cascade, const TErrorDetailsOptions& options = {});

class TFormNqErrorDetails : public TArvForm
{
    Q_OBJECT

public:
    TFormNqErrorDetails(TNqForm* owner, const TNqErrorCascade& cascade, TErrorDetailsOptions options);

private:
    void btnSaveClick();

    TErrorDetailsOptions m_options;
    QStringList m_lines;
};
