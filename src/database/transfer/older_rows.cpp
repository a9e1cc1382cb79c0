#include "database/transfer/older_rows.h"

#include "configuration/built_in_tables.h"
#include "foundation/containers/string_lists.h"
#include "foundation/system/user_name.h"
#include "foundation/text/numbers.h"

void TOlderRows::Complete(const QXmlStreamAttributes& stored, TArvRecord& row)
{
    const auto isNew = [&](const QString& field) {
        return row.HasField(field) && !stored.hasAttribute(field);
    };
    if ((m_table == BEST_H || m_table == BESTELL) && isNew(BEST_H::B_USER))
        AddUser(row);
    else if (m_table == NOTIZ && isNew(NOTIZ::N_DVER))
        AddDocumentVersion(row);
    else if (m_table == DOKULINK && isNew(DOKULINK::D_MATNR))
        AddMaterial(stored.value(DOKULINK::D_KLFDNR).toString(), row);
}

// Orders belonged to everybody who had the catalogue open.
void TOlderRows::AddUser(TArvRecord& order) const { order.SetValue(BEST_H::B_USER, GetCurrentUserName()); }

// There was one version of each document; its place in the catalogue has the newest now.
void TOlderRows::AddDocumentVersion(TArvRecord& note) const
{
    if (note.GetValue(NOTIZ::N_TYP) != u"K" || !note.GetValue(NOTIZ::N_KLFDNR).isEmpty())
        return;
    QStringList versions;
    for (const TArvRecord& document :
         m_database.ReadRecords(DOKU, {{DOKU::D_SPRACH, note.GetValue(NOTIZ::N_SPRACH)},
                                       {DOKU::D_NR, note.GetValue(NOTIZ::N_KVARI)}}))
        versions += document.GetValue(DOKU::D_VER);
    SortStringsNatural(versions);
    if (!versions.isEmpty())
        note.SetValue(NOTIZ::N_DVER, versions.last());
}

// Documents belonged to a position, and belong to its material now. Several positions may have the same, so
// the links get new numbers.
void TOlderRows::AddMaterial(const QString& position, TArvRecord& link)
{
    const QString assembly = link.GetValue(DOKULINK::D_KVARI);
    const QString version = link.GetValue(DOKULINK::D_KVER);
    link.SetValue(DOKULINK::D_LFDNR, FormatFiveDigits(++m_linkCounts[{assembly, version}]));
    if (position.isEmpty())
        return;
    if (const auto row = m_database.ReadRecord(
            KATALOG,
            {{KATALOG::K_VARI, assembly}, {KATALOG::K_VER, version}, {KATALOG::K_LFDNR, position}})) {
        link.SetValue(DOKULINK::D_MATNR, row->GetValue(KATALOG::K_MATNR));
        link.SetValue(DOKULINK::D_MVER, row->GetValue(KATALOG::K_MVER));
    }
}
