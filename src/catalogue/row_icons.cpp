#include "catalogue/row_icons.h"

#include "catalogue/parts_list_model.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"
#include "fields/level_icons.h"
#include "interface/named_pictures.h"

namespace {

TImagePosRec NamedIcon(const QString& name) { return {name, GetNamedPicture(name)}; }

bool FindDocument(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row)
{
    return FindLinkedDocument(dbs, {row.vari, row.ver, row.matNr, row.mver}, row.sach, row.sver,
                              settings.documentLanguage, settings.useFilter, &row.documentKey);
}

bool FindNotes(TArvDbs& dbs, const QString& language, const TStueckRow& row)
{
    return HasNotes(dbs,
                    {{"S", row.vari, row.ver, language, row.lfdNr}, {"M", row.matNr, row.mver, language}});
}

}  // namespace

void TRowIconBuilder::BuildRowIcons(TArvDbs& dbs, const TRowIconSettings& settings, TStueckRow& row)
{
    row.hasDocument = settings.documents && FindDocument(dbs, settings, row);
    row.hasNotes = settings.notes && FindNotes(dbs, settings.language, row);
    const QString typeIcon = "ImgBauteil";
    QList<std::pair<QString, bool>> icons = {
        {typeIcon, true},
        {"ImgRelatedInfo", settings.relatedInfo},
        {"ImgShopBasket", settings.ordering && row.isOrderable},
        {"ImgHistory", row.status == u"H"},
        {"ImgUpdate", row.isFromUpdate},
        {"ImgDoku", row.hasDocument},
        {"ImgNotiz", row.hasNotes},
    };
    std::ranges::stable_sort(icons, {}, [&](const std::pair<QString, bool>& icon) {
        const qsizetype place = settings.order.indexOf(icon.first);
        return place < 0 ? settings.order.size() : place;
    });

    row.ClearIcons();
    for (const auto& [name, applies] : icons)
        if (applies)
            row.icons += name == typeIcon ? TypeIcon(dbs, row) : NamedIcon(name);
}

TImagePosRec TRowIconBuilder::TypeIcon(TArvDbs& dbs, const TStueckRow& row)
{
    if (!row.IsSubAssembly())
        return NamedIcon("ImgBauteilUser");
    const QString level = dbs.GetAssemblyLevel(row.sach, row.sver);
    if (const QString file = GetLevelIconFile(dbs.GetConfig(), level); !file.isEmpty()) {
        const QIcon own = m_userIcons.PictureToGraphic(file, IsLevelIconTransparent(dbs.GetConfig(), level));
        if (!own.isNull())
            return {"cImgUserIcon", own};
    }
    return NamedIcon("ImgBaugruppeUser");
}

bool BuildDirtyRows(TPartsListModel& model, const std::function<bool(int row)>& isWanted,
                    const std::function<void(int row)>& build, QDeadlineTimer deadline)
{
    for (int row = 0; row < model.RowCount(); ++row) {
        if (!model.Row(row).areIconsDirty || !isWanted(row))
            continue;
        model.Row(row).areIconsDirty = false;
        try {
            build(row);
        } catch (const std::exception& error) {
            qWarning("A row of the parts list has got no icons: %s", error.what());
        }
        if (deadline.hasExpired())
            return false;
    }
    return true;
}
