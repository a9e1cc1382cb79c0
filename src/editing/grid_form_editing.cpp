// TArvGridForm: adding, changing and deleting rows.
#include "database/catalogue_database.h"
#include "database/records/editable_record.h"
#include "editing/edit_helpers.h"
#include "editing/grid_form.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"

namespace {

// Else they are read when they are first asked for, and may be another viewer's by then.
void ReadTextsNow(const TArvDatenSatz& dataSet)
{
    // The result is dropped on purpose: the call alone makes the data set fetch the texts and keep
    // them. EditRecord needs this before it copies the data set as the unchanged state.
    for (int i = 0; i < dataSet.GetRecord().FieldCount(); ++i)
        dataSet.GetMultiLanguage(dataSet.GetTableName(), dataSet.GetRecord().GetField(i).Name());
}

// What the user has left alone becomes what is stored now.
void TakeForeignChanges(TArvDatenSatz& typed, const TArvDatenSatz& unchanged, const TArvDatenSatz& stored)
{
    const QString& table = typed.GetTableName();
    for (int i = 0; i < stored.GetRecord().FieldCount(); ++i) {
        const QString& field = stored.GetRecord().GetField(i).Name();
        // Key fields stay as typed, since a new key is the user's own doing. A field that the
        // unchanged copy lacks has no starting value to compare with.
        if (typed.IsKeyField(field) || !unchanged.HasField(table, field))
            continue;
        if (const TArvMultiSprache* texts = typed.GetMultiLanguage(table, field)) {
            // Begins with the stored texts and lays over them the languages that the user has
            // changed. If he turned German "A" into "B" while another viewer turned English "X"
            // into "Y", the result holds "B" and "Y".
            TArvMultiSprache merged = *stored.GetMultiLanguage(table, field);
            for (const QString& language : texts->GetLanguages())
                if (texts->GetText(language) != unchanged.GetValue(table, field, language))
                    merged.SetText(language, texts->GetText(language));
            typed.SetMultiLanguageValue(table, field, merged);
        } else if (typed.GetValue(table, field) == unchanged.GetValue(table, field)) {
            // Opened with 5, still 5 in the dialog, but 7 in the database by now: 7 is written.
            // Had the user typed 6, the 6 would stay and replace the 7.
            typed.SetValue(table, field, stored.GetValue(table, field));
        }
    }
}

}  // namespace

std::unique_ptr<TArvDatenSatz> TArvGridForm::CreateDataSet() const
{
    auto dataSet = DataSetClass ? DataSetClass() : std::make_unique<TArvDatenSatz>();
    // A class may bring its own table, and that one is kept.
    if (dataSet->GetTableName().isEmpty())
        dataSet->SetTableName(TableName);
    return dataSet;
}

// A row of the grid may also have fields of other tables.
void TArvGridForm::AssignRecordToDataSet(TArvDatenSatz& dataSet, const TArvRecord* record) const
{
    // Comes before the test for a record, so that a caller without one gets an empty data set and
    // not its earlier contents.
    dataSet.InitEmpty(GetDbs());
    if (!record)
        return;
    const auto description = GetConfig().GetDataBaseDescription();
    // Fields are deleted from a copy while the loop counts through the original, so no index
    // shifts under it.
    TArvRecord own = *record;
    for (int i = 0; i < record->FieldCount(); ++i)
        if (const QString& name = record->GetField(i).Name();
            !description->FindField(dataSet.GetTableName(), name))
            own.DeleteField(name);
    dataSet.LoadFromRecord(GetDbs(), own, true);
}

bool TArvGridForm::SaveDataSet(TArvDatenSatz& dataSet, bool isNew, const std::function<void()>& merge)
{
    const bool isSaved = SaveDataSetWithErrorReport(GetDbs(), dataSet, isNew, merge);
    // Once true it stays true: a later save that fails doesn't take back what an earlier one has
    // changed.
    DataChanged = DataChanged || isSaved;
    return isSaved;
}

bool TArvGridForm::CanInsertRecord(TArvDatenSatz& dataSet)
{
    if (!dataSet.ExistsInDataBase(GetDbs()))
        return true;
    ShowErrorMessage("!!Datensatz ist bereits vorhanden.");
    return false;
}

void TArvGridForm::ShowNewRecordDialog(decltype(InsertRecordDialog)& show)
{
    const std::unique_ptr<TArvDatenSatz> dataSet = CreateDataSet();
    dataSet->InitEmpty(GetDbs());
    InitNewDataSet(*dataSet);
    // No merge is passed on when saving, as a new record has no stored row to merge with. The
    // presets of InitNewDataSet are applied again for every further record of the dialog.
    show(*this, [this] { return CreateDataSet(); }, *dataSet,
         {.columns = &Columns,
          .namingFields = NamingFields,
          .check = [this](auto&, TArvDatenSatz& typed) { return CanInsertRecord(typed); },
          .save = [this](auto&, TArvDatenSatz& typed) { return SaveDataSet(typed, true); },
          .prepareNext = [this](TArvDatenSatz& next) { InitNewDataSet(next); }});
}

void TArvGridForm::AddRecord() { ShowNewRecordDialog(InsertRecordDialog); }

void TArvGridForm::NewRecords() { ShowNewRecordDialog(AddRecordsDialog); }

bool TArvGridForm::CheckEditedKey(const TArvDatenSatz& dataSet, const TArvDatenSatz& unchanged)
{
    // The old key must still exist, and a changed key must be free. Renaming "A" to "B" fails if
    // "A" has gone or "B" is there. With the key still "A", the row that exists is the edited one,
    // and no duplicate.
    if (!unchanged.ExistsInDataBase(GetDbs()))
        ShowErrorMessage(TranslateText("!!Datensatz wurde in der Zwischenzeit gelöscht.") + "\r\n" +
                         TranslateText("!!Speichern nicht möglich!"));
    else if (!dataSet.KeyEquals(unchanged.GetKeyValues()) && dataSet.ExistsInDataBase(GetDbs()))
        ShowErrorMessage("!!Datensatz existiert bereits.");
    else
        return true;
    return false;
}

// The whole row is written, and another viewer may have changed it while the dialog was open.
bool TArvGridForm::SaveChanges(TArvDatenSatz& typed, const TArvDatenSatz& unchanged)
{
    // Nothing was typed, so this counts as saved without a write, and DataChanged stays as it is.
    if (typed.SameAs(unchanged))
        return true;
    return SaveDataSet(typed, false, [&] {
        // Looks under the old key, because the typed one may not be stored yet. If no row is
        // found, the typed values stay as they are.
        if (const std::optional<TArvRecord> row = LoadRecord(unchanged.GetKeyValues())) {
            const std::unique_ptr<TArvDatenSatz> stored = CreateDataSet();
            AssignRecordToDataSet(*stored, &*row);
            TakeForeignChanges(typed, unchanged, *stored);
        }
    });
}

void TArvGridForm::EditRecord()
{
    const TArvRecord* record = GetSelectedRecord();
    if (!record)
        return;
    const std::unique_ptr<TArvDatenSatz> dataSet = CreateDataSet();
    AssignRecordToDataSet(*dataSet, record);
    ReadTextsNow(*dataSet);
    // Copied after the texts have been read, so that both data sets start out with the same ones.
    // It is the measure for the key check and for the merge.
    const std::unique_ptr<TArvDatenSatz> unchanged = CreateDataSet();
    unchanged->AssignFrom(*dataSet);
    // The callbacks refer to locals of this method, so the dialog must be done with them when it
    // returns.
    EditRecordDialog(*this, [this] { return CreateDataSet(); }, *dataSet,
                     {.columns = &Columns,
                      .namingFields = NamingFields,
                      .focusIndex = Columns.VisibleIndexOf(m_recordGrid->Grid().currentIndex().column()),
                      .check = [&](auto&, TArvDatenSatz& typed) { return CheckEditedKey(typed, *unchanged); },
                      .save = [&](auto&, TArvDatenSatz& typed) { return SaveChanges(typed, *unchanged); }});
}

void TArvGridForm::DeleteRecords()
{
    TArvDbs& dbs = GetDbs();
    const TArvRecords selected = m_recordGrid->GetSelectedRecords();
    std::vector<std::unique_ptr<TArvDatenSatz>> unused;
    bool areSomeUsed = false;
    for (const TArvRecord& record : selected) {
        std::unique_ptr<TArvDatenSatz> dataSet = CreateDataSet();
        dataSet->Load(dbs, ExtractKeys(record.GetValues(m_keyNames)));
        if (!dataSet->IsStored())
            continue;  // it has gone, and the data set now has the empty key of another row, maybe
        if (dataSet->IsInUse(dbs))
            areSomeUsed = true;
        else
            unused.push_back(std::move(dataSet));
    }
    // With a single row in use there is nothing left to delete, so a message takes the place of
    // the question. Of five rows with two in use, the user is asked, and three are deleted if he
    // agrees.
    if (areSomeUsed && selected.Count() == 1)
        return ShowRecordStillUsed();
    if ((areSomeUsed && !ConfirmDeleteWithUsedRecords()) || unused.empty())
        return;
    // One transaction for the rows together. DataChanged follows the Commit, so an exception on
    // the way leaves it untouched.
    TArvTransaction transaction(dbs, {TableName});
    for (const std::unique_ptr<TArvDatenSatz>& dataSet : unused)
        dataSet->DeleteFromDataBase(dbs);
    transaction.Commit();
    DataChanged = true;
    // The deleted rows are still in the grid here, because ProcessChanges runs later from the
    // event queue. Their neighbour can therefore still be found.
    m_recordGrid->SelectBesideSelected();
    m_recordGrid->setFocus();  // else the next key would press a button beside "Delete"
}
