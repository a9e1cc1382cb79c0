// TColumnBox: a combo box whose list has columns. What it shows itself is a text of its own.
#pragma once

#include <QComboBox>
#include <QTimer>

class QStandardItemModel;

class TColumnBox : public QComboBox
{
    Q_OBJECT

public:
    explicit TColumnBox(const QStringList& captions);  // "!!" texts

    void ClearRows();
    void AddRow(const QString& shown, const QStringList& cells);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void EndTyping();

    QStringList m_captions;
    QStandardItemModel* m_rows;
    QTimer m_typingEnds;
    bool m_isTyping = false;
    int m_rowBeforeTyping = -1;
};
