// TFormOrderQuantity: asks how many of a part are wanted, and for the other order fields.
#pragma once

#include "frame/arv_form.h"
#include "orders/item_reader.h"
#include "orders/missing_items.h"
#include "orders/order_texts.h"

class QFormLayout;
class QLineEdit;
class QPushButton;
class TNqEditControl;
class TScannedText;
class TTypedChoice;

// Lets the user edit the quantity and the values, one for each field, as texts in their stored form. False,
// and nothing has changed, when the user cancels.
bool LookupOrderItemPositions(TArvForm& owner, const TPositionKey& position,
                              const TStuecklistenFelder& fields, QString& quantity, QStringList& values);

// For a part of the catalogue, the user can change the editable fields, and mandatory ones that the catalogue
// leaves empty; for a part that he types in, all fields that allow it.
class TFormOrderQuantity : public TArvForm
{
    Q_OBJECT

public:
    TFormOrderQuantity(TArvForm& owner, const QString& caption, const TStuecklistenFelder& fields,
                       const TOrderLine& line);
    ~TFormOrderQuantity() override;

    void TellList(const QString& name);  // that the part goes into
    void TellListed(double quantity);    // that there are so many in the list already
    void TellAllLines(double quantity);  // the same, with those in the part's other lines
    // For a part that the list has already. The dialog asks for the line with the values that the user has
    // chosen so far, tells him how many it has, and offers that number and the added ones as the quantity.
    void OfferMore(double added, std::function<TOrderLine(const TOrderLine& line)> findListed);
    void TakeManyItems();                    // the next number, wherever it is scanned, ends this item
    void AskForMissing(const QString& key);  // says so, and gives that field the focus
    bool IsInSeries() const;                 // of numbers that no question may stop
    const TOrderLine& Line() const { return m_line; }

    // Stores the line. With false, or an NqException, the dialog stays open and keeps what was typed.
    std::function<bool(const TOrderLine& line)> OnAccept;

protected:
    bool HasUnstoredInput() const override;
    void closeEvent(QCloseEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    struct TEditorRow
    {
        TOrderColumn column;
        std::unique_ptr<TNqEditControl> editor;
        QString valueAtFirst;                 // what the editor made of the stored one
        QLineEdit* line = nullptr;            // none for other editors
        const TScannedText* typed = nullptr;  // in that line
        TTypedChoice* choice = nullptr;       // where no text can stand
        bool namesPart = false;               // by its number
        bool isTyped = false;
        bool IsChanged() const;
    };

    bool IsEditable(const TOrderColumn& column) const;
    void AddEditor(const TOrderColumn& column);
    TOrderLine ReadValues() const;
    void OfferQuantity();
    void FollowPrice(const TOrderLine& listed);
    bool AskForAll(double& quantity) const;
    bool IsPlausibleQuantity() const;
    QString QuestionAboutQuantity() const;
    bool IsMeant();
    bool IsMissing(const TEditorRow& row) const;
    std::vector<TEditorRow>::const_iterator FindFocusedRow() const;
    QWidget* FieldBehindNumber() const;
    bool StaysInQuantity();
    const TEditorRow* FindNumberRow(bool isTyped) const;
    void SetQuantity(double quantity);
    int AskIfDoubtful(const TTypedItem& item, const QString& question, TPromptButton preset, QWidget& source);
    std::optional<bool> ReadNumber();
    bool ReadDescription();
    std::optional<TTypedItem> TakeStrayItem();
    TTypedItem TakeFromChoice();
    TTypedItem TakeFromQuantity();
    TTypedItem TakeFromLine();
    bool MayBeStray(const TItemText& typed) const;
    bool TakeItem(const TTypedItem& item);
    bool BeginNext();
    bool Accept();
    bool IsPartRefused();
    void RefusePart(const TOrderLine& line, const QString& why);
    void RefuseQuantity();
    void ForgetTypedOver();
    void TellMissing();
    void ShowError(const QString& text, QWidget* culprit);

    const TItemReader m_reader;
    TOrderLine m_line;
    QFormLayout* m_rows;
    QLineEdit* m_quantity;
    const TScannedText* m_typedQuantity;
    QString m_ownQuantity;  // of this item, while the next number stands in the field
    QLabel* m_note;
    QLabel* m_error;
    QPushButton* m_ok = nullptr;
    std::vector<TEditorRow> m_editors;
    std::pair<QString, const QWidget*> m_refused;  // the last error that was shown, and its field
    TMissingItems m_missing;
    QString m_refusedNumber;  // that still stands in its field, or has just been replaced there
    double m_listed = 0;
    double m_inAllLines = 0;
    double m_added = 0;
    bool m_isFollowing = false;
    bool m_takesMany = false;
    bool m_beginsNext = false;   // the next number has come already
    qsizetype m_passedOver = 0;  // fields between the number and the quantity
    std::function<TOrderLine(const TOrderLine& line)> m_findListed;
};
