// TLinkCommands: shows what link commands name (frame/link_command.h tells them), one after the other. Link
// commands come from other programs, from a second start of the viewer, from documents and from its own
// pages.
#pragma once

#include "database/drawing_key.h"
#include "foundation/system/process_endpoint.h"
#include "frame/pages.h"

class TMainWindow;
class TUserPages;
struct TStartOptions;

// The LinkShow functions show one kind of target each. With checkOnly they change nothing, and only answer
// whether it could be shown.
class TLinkCommands : public QObject
{
    Q_OBJECT

public:
    TLinkCommands(TMainWindow& window, const TUserPages& pages, const TStartOptions& ownOptions);

    bool RunLinkCommand(const QString& command, bool checkOnly);
    void QueueLinkCommand(const QString& command);
    void HandleOwnStartOptions();  // before what has arrived while the viewer started
    void ContinueQueue();          // the queue may have waited for a dialog or for the start
    void ClearQueue() { m_queue.clear(); }
    void Listen();  // for further starts with the catalogue that is open now
    void StopListening();

    bool LinkShowDocument(bool checkOnly, TDocumentKey document, const QString& position);
    bool LinkShowPath(bool checkOnly, const TAssemblyPath& path);

private:
    void HandleStartOptions(const TStartOptions& options);  // queues their link and their price file
    void ReceiveHandOver(const QByteArray& argumentBlock);
    bool WMLinkCommand(const QByteArray& message);
    void Queue(std::function<void()> work);
    void WMRunQueuedLink();

    bool LinkShowChapter(bool checkOnly, const TDocumentKey& chapter, const QString& position = {});
    bool LinkShowPart(bool checkOnly, const TAssemblyKey& assembly, const TMaterialKey& material,
                      const QString& sheet = {});
    bool LinkShowMaterial(bool checkOnly, const TMaterialKey& material);
    bool LinkShowImage(bool checkOnly, const TDrawingKey& drawing);
    bool LinkShowStructure(bool checkOnly, const TStructureNode& node);

    TMainWindow& m_window;
    const TUserPages& m_pages;
    const TStartOptions& m_ownOptions;
    std::optional<TProcessListener> m_handOver;
    TProcessListener m_linkChannel;
    QList<std::function<void()>> m_queue;  // of links and price files
    bool m_isRunningQueued = false;
};
