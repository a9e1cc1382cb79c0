// TPictureViewer: shows a document that is a picture or a drawing, in the drawing view.
#pragma once

#include "documents/document_viewer.h"

class TFormBaseImageViewer;

class TPictureViewer : public TArvDokuForm
{
    Q_OBJECT

public:
    explicit TPictureViewer(TNqForm* owner);

    void PrintOn(const TPrintRequest& request) override;

protected:
    bool ReadDocument() override;
    int PageCount() const override { return 1; }

private:
    bool LoadInto(TFormBaseImageViewer& drawing);

    TFormBaseImageViewer* m_drawing;
};
