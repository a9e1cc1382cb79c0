/*
 * Makes sure that the quotation tables can hold what is taken over from a catalogue. Two things
 * are compared: the lengths of whole length classes, and single pairs of fields that carry the
 * same value in both databases. FitsCatalogue only tests, while FitToCatalogue changes the
 * quotation's description; the catalogue's is only read. Lengths are raised and never lowered, so
 * fitting to one catalogue after another keeps room for the earlier ones.
 */
#include "quotation/records/catalogue_lengths.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/field_keys.h"
#include "quotation/records/quotation_tables.h"

#include <algorithm>

using enum TLengthClass;

// The currency and the country key of PREISE appear twice, because ORDERTAB keeps each of them in
// two fields, and both have to be long enough.
const std::vector<TDBSyncEntry>& SyncedFieldPairs()
{
    static const std::vector<TDBSyncEntry> pairs = {
        {JoinTableField(KATALOG, KATALOG::K_VARI), JoinTableField(ORDERITEM, ORDERITEM::OI_KVARI)},
        {JoinTableField(KATALOG, KATALOG::K_VER), JoinTableField(ORDERITEM, ORDERITEM::OI_KVER)},
        {JoinTableField(KATALOG, KATALOG::K_LFDNR), JoinTableField(ORDERITEM, ORDERITEM::OI_KLFDNR)},
        {JoinTableField(MAT, MAT::M_MATNR), JoinTableField(ORDERITEM, ORDERITEM::OI_MATNR)},
        {JoinTableField(MAT, MAT::M_VER), JoinTableField(ORDERITEM, ORDERITEM::OI_MVER)},
        {JoinTableField(PREISE, PREISE::P_WKZ), JoinTableField(ORDERTAB, ORDERTAB::O_BASEWKZ)},
        {JoinTableField(PREISE, PREISE::P_IDKEY), JoinTableField(ORDERTAB, ORDERTAB::O_BASELKZ)},
        {JoinTableField(PREISE, PREISE::P_WKZ), JoinTableField(ORDERTAB, ORDERTAB::O_USEWKZ)},
        {JoinTableField(PREISE, PREISE::P_IDKEY), JoinTableField(ORDERTAB, ORDERTAB::O_USELKZ)}};
    return pairs;
}

// A catalogue of an old version lacks some of the fields. Nothing has to fit them.
bool CheckSyncedFields(const TArvDataBaseDescription& catalogue, const TArvDataBaseDescription& quotation,
                       const std::vector<TDBSyncEntry>& pairs)
{
    return std::ranges::all_of(pairs, [&](const TDBSyncEntry& pair) {
        const TArvDataBaseField* source = catalogue.FindFieldByKey(pair.catalogueField);
        const TArvDataBaseField* target = quotation.FindFieldByKey(pair.quotationField);
        // A field of the quotation that is missing fails the test, as does a shorter one. With
        // equal lengths a different class fails too, unless the target has a length of its own.
        return !source || (target && target->Length() >= source->Length() &&
                           (target->lengthClass == source->lengthClass || target->lengthClass == Own));
    });
}

void SyncFieldDefinitions(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                          const std::vector<TDBSyncEntry>& pairs)
{
    for (const TDBSyncEntry& pair : pairs) {
        const TTableField name = SplitTableField(pair.quotationField);
        const TArvDataBaseField* source = catalogue.FindFieldByKey(pair.catalogueField);
        TArvDataBaseTable* table = quotation.tables.Find(name.table);
        TArvDataBaseField* target = table ? table->fields.Find(name.field) : nullptr;
        // Fields are adjusted but not added, so a pair whose quotation field is missing still
        // fails CheckSyncedFields afterwards.
        if (!source || !target)
            continue;
        // A field can't follow two classes, so it gets a length of its own, which
        // CheckSyncedFields accepts beside any class.
        if (target->lengthClass != source->lengthClass)
            target->lengthClass = Own;
        // A source of 20 leaves a target of 30 alone; one of 40 raises it to 40.
        target->SetLength(std::max(target->Length(), source->Length()));
    }
}

bool IsKindLengthSufficient(const TArvDataBaseDescription& catalogue,
                            const TArvDataBaseDescription& quotation, TLengthClass lengthClass)
{
    return quotation.GetKindLength(lengthClass) >= catalogue.GetKindLength(lengthClass);
}

bool AreKindLengthsSufficient(const TArvDataBaseDescription& catalogue,
                              const TArvDataBaseDescription& quotation,
                              const std::vector<TLengthClass>& lengthClasses)
{
    return std::ranges::all_of(lengthClasses, [&](TLengthClass lengthClass) {
        return IsKindLengthSufficient(catalogue, quotation, lengthClass);
    });
}

void RaiseKindLength(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                     TLengthClass lengthClass)
{
    // A greater length in the quotation stays, as stored values may need it.
    if (!IsKindLengthSufficient(catalogue, quotation, lengthClass))
        quotation.SetKindLength(lengthClass, catalogue.GetKindLength(lengthClass));
}

void RaiseKindLengths(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation,
                      const std::vector<TLengthClass>& lengthClasses)
{
    for (const TLengthClass lengthClass : lengthClasses)
        RaiseKindLength(catalogue, quotation, lengthClass);
}

bool FitsCatalogue(const TArvDataBaseDescription& catalogue, const TArvDataBaseDescription& quotation)
{
    // ShortText isn't tested, so a difference there alone doesn't make the answer false, though
    // FitToCatalogue raises it along with the others.
    return AreKindLengthsSufficient(catalogue, quotation,
                                    {KeyText, LongText, Version, Number, RunningNumber}) &&
           CheckSyncedFields(catalogue, quotation, SyncedFieldPairs());
}

void FitToCatalogue(const TArvDataBaseDescription& catalogue, TArvDataBaseDescription& quotation)
{
    // The classes come first, so that the single fields are then compared with the raised lengths.
    RaiseKindLengths(catalogue, quotation, {KeyText, LongText, Version, Number, ShortText, RunningNumber});
    SyncFieldDefinitions(catalogue, quotation, SyncedFieldPairs());
    SetQuotationFieldCaptions(quotation);
}
