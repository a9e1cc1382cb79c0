// TPluginTransactions: the transactions that a call of a plug-in begins, and may forget to end.
#pragma once

class TArvDbs;

class TPluginTransactions
{
public:
    TPluginTransactions();
    ~TPluginTransactions() { Rollback(); }
    TPluginTransactions(const TPluginTransactions&) = delete;
    TPluginTransactions& operator=(const TPluginTransactions&) = delete;
    void Rollback() const;  // of those that the call has left open

    // For each one that a plug-in begins or ends. While one is open, what the user does waits, as during a
    // TForeignCall: it would be lost with a rollback. One that is open when the plug-in's timer or window has
    // done its work is rolled back.
    static void NoteStart(const TArvDbs& dbs);
    static void NoteEnd();

private:
    int m_countBefore;
};
