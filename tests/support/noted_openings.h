// TNotedOpenings: notes the files and addresses that would go to other programs, and opens none.
#pragma once

#include <QObject>
#include <QStringList>
#include <QTemporaryDir>

class TNotedOpenings : public QObject
{
    Q_OBJECT

public:
    TNotedOpenings();
    ~TNotedOpenings() override;

    QStringList Take();                // the last part of each name
    void OpenFilesWith(int exitCode);  // of xdg-open: 0, unless it finds no program

private slots:
    void Note(const QUrl& url);

private:
    const QByteArray m_path;
    const QTemporaryDir m_folder;
};
