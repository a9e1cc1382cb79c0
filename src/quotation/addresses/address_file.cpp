/*
 * Turns a table from another program into customer lines whose cells have a fixed order. Headings
 * and the names known for a field are reduced to the same kind of key, and a field takes a free
 * column whose key matches. The lines are then rebuilt field by field, joining values that the
 * file splits over columns. With fewer than two recognised headings, the first line counts as data
 * and the cells stay where they are. If the layout isn't sure, the user is shown the first
 * customer, and a refusal gives an empty result.
 */
#include "quotation/addresses/address_file.h"

#include "configuration/database_description.h"
#include "exchange/tables/table_reader.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/records/quotation_tables.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <map>

namespace {

// Programs differ in capitals, accents, blanks and dashes, and shorten "number", which French puts first:
// "N° de client" is "CLIENTNR".
QString HeadingKey(const QString& text)
{
    // A sign becomes a word of its own, as the next pattern looks for whole words and the removal
    // of other characters would drop it.
    static const QRegularExpression sign("N°|#");
    // Moves a leading "number" to the end. The \b after it keeps "Nom" from being read as "No" and
    // "m". A heading that is just "Nr" has nothing left to capture and stays as it is.
    static const QRegularExpression first(R"(^(?:NR|NO|NUM|NUMERO)\b\W*(?:(?:DE|DU)\b)?(.+))");
    // Has no word boundary, because the blanks are gone by then. "Telefono" therefore becomes
    // "TELEFONR", which does no harm as long as both sides of a comparison have passed through
    // HeadingKey().
    static const QRegularExpression last("(NUMMER|NUMBER|NUMERO|NO)$");
    // The order matters: "Customer No." ends in "NO" only after the dot is removed, so the last
    // pattern has to come after that.
    return WithoutAccents(text)
        .replace(sign, "NR ")
        .replace(first, R"(\1NR)")
        .removeIf([](QChar c) { return !c.isLetterOrNumber(); })
        .replace(last, "NR");
}

// Splits at a comma with a blank. In the lists below, a literal that is followed by another must
// end with both, or the last name of one line and the first of the next become one.
QStringList Names(const QString& list) { return list.split(", "); }

// As address books and bookkeeping programs call them, a line for each language. Our own captions, which are
// German, English and French, are known without it.
const std::map<QString, QStringList>& OtherHeadings()
{
    // Looked up by field name alone. The names may be written with accents and blanks, since
    // HeadingKeysOf() turns them into keys. A field without an entry is found by its captions.
    static const std::map<QString, QStringList> headings = {
        {USERTAB::U_CUSTNO, Names("KdNr, KundenID, Kunde Nr, Debitor, Debitorennummer, "
                                  "Customer ID, Customer code, Account number, Client number, "
                                  "ID client, Code client, Référence client, "
                                  "Debitornr, "
                                  "Kundnr, "
                                  "Klantnummer, Klantcode, "
                                  "Numero cliente, Codice cliente, ID cliente, "
                                  "Código de cliente, "
                                  "Nr klienta, Numer klienta, Kod klienta")},
        {USERTAB::U_COMPANY,
         Names("Firmenname, Unternehmen, Kunde, "
               "Company name, Business name, Customer, Customer name, Organisation, Organization, "
               "Raison sociale, Entreprise, Nom de l'entreprise, Nom de la société, Client, "
               "Firmanavn, Virksomhed, Bedrift, Kundenavn, "
               "Företag, Företagsnamn, Kund, Kundnamn, "
               "Bedrijf, Bedrijfsnaam, Firmanaam, Klant, Klantnaam, "
               "Azienda, Ditta, Società, Ragione sociale, Cliente, "
               "Empresa, Nombre de la empresa, Razón social, "
               "Nazwa firmy, Nazwa, Klient")},
        {USERTAB::U_NAME, Names("Full name, "
                                "Nom complet, "
                                "Navn, "
                                "Namn, "
                                "Naam, "
                                "Nome, Nome completo, Nominativo, "
                                "Nombre, Nombre completo, "
                                "Imię i nazwisko")},
        {USERTAB::U_URL, Names("Web, Webseite, Website, Homepage, Internet, WWW, "
                               "Site web, Site internet, "
                               "Hjemmeside, Nettside, "
                               "Hemsida, Webbplats, "
                               "Sito web, Sito internet, "
                               "Sitio web, Página web, "
                               "Strona internetowa, Strona www")},
        {USERTAB::U_DISGROUP, Names("Rabatgruppe, "
                                    "Rabattgrupp, "
                                    "Kortingsgroep, "
                                    "Gruppo sconto, "
                                    "Grupo de descuento, "
                                    "Grupa rabatowa")},
        {ADDRESS::A_CONTACT, Names("Ansprechpartner, Ansprechperson, Kontaktperson, "
                                   "Contact person, Contact name, "
                                   "Interlocuteur, Personne de contact, "
                                   "Contactpersoon, "
                                   "Referente, Persona di contatto, "
                                   "Persona de contacto, Contacto, "
                                   "Osoba kontaktowa")},
        {ADDRESS::A_STREET, Names("Str, Strasse Nr, Straße und Hausnummer, Adresse, Anschrift, "
                                  "Address, Street address, Address 1, Address line 1, "
                                  "Adresse 1, Rue et numéro, "
                                  "Vej, Gade, Gate, Gateadresse, "
                                  "Adress, Gata, Gatuadress, "
                                  "Adres, Straat, "
                                  "Indirizzo, Via, "
                                  "Dirección, Calle, Domicilio, "
                                  "Ulica")},
        {ADDRESS::A_ZIPCODE, Names("Postleitzahl, "
                                   "Zip, Postal code, "
                                   "CP, NPA, "
                                   "Postnr, "
                                   "Postcode, "
                                   "CAP, Codice postale, "
                                   "Código postal, "
                                   "Kod pocztowy")},
        {ADDRESS::A_CITY, Names("Stadt, Wohnort, Ortschaft, "
                                "Town, "
                                "Localité, Lieu, "
                                "By, Bynavn, Sted, Poststed, "
                                "Stad, Postort, "
                                "Plaats, Woonplaats, "
                                "Città, Località, Comune, "
                                "Ciudad, Población, Localidad, "
                                "Miasto, Miejscowość")},
        {ADDRESS::A_COUNTRY, Names("Paese, Nazione, "
                                   "País, "
                                   "Kraj")},
        {ADDRESS::A_PHONE, Names("Tel, Telefonnummer, Telnr, "
                                 "Telephone, Phone number, "
                                 "N° de téléphone, "
                                 "Tlf, Tlfnr, "
                                 "Telefoon, Telefoonnummer, "
                                 "Telefono, Numero di telefono, "
                                 "Número de teléfono, "
                                 "Nr telefonu, Numer telefonu")},
        {ADDRESS::A_FAX, Names("Telefax, Faxnummer, "
                               "Télécopie, "
                               "Faks")},
        {ADDRESS::A_EMAIL, Names("Mail, E-Mail-Adresse, "
                                 "Email address, "
                                 "Courriel, Adresse e-mail, Adresse mail, "
                                 "Mailadresse, E-post, E-postadresse, "
                                 "E-postadress, "
                                 "E-mailadres, "
                                 "Posta elettronica, Indirizzo e-mail, "
                                 "Correo electrónico, Correo, "
                                 "Adres e-mail, Poczta elektroniczna")}};
    return headings;
}

// Says on which side of the main column a part is joined: "Anna" under "Vorname" goes before
// "Berg" under "Name", and a house number goes after the street.
struct TPartHeadings
{
    QStringList before;
    QStringList after;
};

// Some files have a part of the value in a column of its own, which stands before or after the rest.
const std::map<QString, TPartHeadings>& PartHeadings()
{
    static const std::map<QString, TPartHeadings> headings = {
        {USERTAB::U_NAME,
         {Names("Vorname, First name, Given name, Forename, Prénom, "
                "Fornavn, Förnamn, Voornaam, Imię"),
          Names("Nachname, Familienname, Last name, Surname, Family name, Nom de famille, "
                "Efternavn, Etternavn, Efternamn, Achternaam, Cognome, Apellido, Apellidos, Nazwisko")}},
        {ADDRESS::A_STREET, {{}, Names("Hausnummer, Husnr, Huisnummer, Numero civico, Nr domu")}}};
    return headings;
}

// Keeps the order of the names, which is their rank in FindColumns().
QStringList HeadingKeys(const QStringList& headings)
{
    QStringList keys;
    std::ranges::transform(headings, std::back_inserter(keys), HeadingKey);
    return keys;
}

// The field's names in all languages; "Street / PO box" has three.
QStringList HeadingKeysOf(const QString& fieldName, const TArvDataBaseField& field)
{
    QStringList keys;
    for (const QString& language : field.captions.GetLanguages()) {
        const QString caption = field.captions.GetText(language);
        // A caption with a slash gives a key for each side and one for the whole: "STREET",
        // "POBOX" and "STREETPOBOX". One without a slash gives the same key twice, which changes
        // nothing in the search.
        for (const QString& name : caption.split(u'/') + QStringList{caption})
            keys += HeadingKey(name);
    }
    // These follow our own captions, so a column with one of our captions is preferred to one with
    // a foreign name.
    if (const auto others = OtherHeadings().find(fieldName); others != OtherHeadings().end())
        keys += HeadingKeys(others->second);
    return keys;
}

struct TColumns
{
    std::vector<QList<int>> ofFields;  // for each of the AddressFileFields()
    // The columns of the file that a field has taken. They are closed to later fields, and those
    // with a heading that are missing here are reported as left out.
    QSet<int> known;
    // Has an entry even for a field without a column, so that an index means the same field here,
    // in ofFields and in an arranged line.
    QStringList captions;  // of the fields

    // The cells are indexes of AddressFileFields(), as in TAddressCell, and not columns of the
    // file.
    bool HasAny(const QList<int>& cells) const
    {
        return std::ranges::any_of(cells, [&](int cell) { return !ofFields.at(size_t(cell)).isEmpty(); });
    }
};

// Fields choose in the order of AddressFileFields(), and a column goes to the first that asks for
// it. Two columns called "Name" can thus serve two fields.
TColumns FindColumns(const QStringList& headings)
{
    TArvDataBaseDescription tables;
    DeclareQuotationTables(tables);
    SetQuotationFieldCaptions(tables);
    TColumns columns;
    // Gives one column or none, and marks it as taken. The names are the outer loop: an earlier
    // name wins even if a later one matches a column further to the left.
    const auto find = [&](const QStringList& names) -> QList<int> {
        for (const QString& name : names)
            for (int column = 0; column < headings.size(); ++column)
                if (!columns.known.contains(column) && HeadingKey(headings[column]) == name) {
                    columns.known += column;
                    return {column};
                }
        return {};
    };
    for (const TTableField& key : AddressFileFields()) {
        const TArvDataBaseField& field = *tables.FindFieldByKey(JoinTableField(key.table, key.field));
        const QList<int> whole = find(HeadingKeysOf(key.field, field));  // the first "Name" is the customer's
        QList<int> found = whole;
        if (const auto parts = PartHeadings().find(key.field); parts != PartHeadings().end()) {
            const QList<int> before = find(HeadingKeys(parts->second.before));
            const QList<int> after = find(HeadingKeys(parts->second.after));
            // With "Vorname" and "Name", the first name is put before the name. With "Name",
            // "Vorname" and "Nachname", "Name" is used alone, but the other two stay known and
            // aren't reported as left out. The street has no part before it, so a house number is
            // always added.
            if (whole.isEmpty() || before.isEmpty() || after.isEmpty())  // else it has both parts already
                found = before + whole + after;
        }
        columns.ofFields.push_back(found);
        columns.captions += field.captions.GetTextOrOther(CurrentLanguage());
    }
    return columns;
}

// Gives an empty text for a field without columns, which keeps the later cells in their places.
QString JoinParts(const QStringList& line, const QList<int>& columns)
{
    QStringList parts;
    for (const int column : columns)
        parts += line.value(column);
    // Empty parts would leave stray blanks: "" and "Berg" have to give "Berg", not " Berg".
    parts.removeAll(QString());
    return parts.join(u' ');
}

// Starts with an empty line, as it is appended to a question or an error message.
QString DescribeHeadings(const QStringList& captions)
{
    return "\r\n\r\n" +
           WideFormat(TranslateText("!!Überschriften in der ersten Zeile der Datei sagen, was in "
                                    "den Spalten steht: %s"),
                      {captions.join(", ")});
}

// Shows one line as a sample, without its empty cells. The line needs at least as many cells as
// there are captions. Any answer but Yes counts as a refusal.
bool IsRightlyRead(const QStringList& line, const QStringList& captions, const QStringList& leftOut)
{
    QStringList values;
    for (qsizetype i = 0; i < captions.size(); ++i)
        if (!line[i].isEmpty())
            values += captions[i] + ": " + line[i];
    QString question =
        TranslateText("!!Sollen die Kunden so importiert werden?") + "\r\n\r\n" + values.join("\r\n");
    if (!leftOut.isEmpty())
        question +=
            "\r\n\r\n" + WideFormat(TranslateText("!!Diese Spalten der Datei werden nicht übernommen: %s"),
                                    {leftOut.join(", ")});
    question += DescribeHeadings(captions);
    return TUserPrompts::Current().Ask(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) ==
           PromptYes;
}

}  // namespace

// The order is the layout of a file without headings, and TAddressCell counts on it: A_CONTACT is
// at index 7. A field inserted before it shifts ContactCell. The order also decides which field
// gets a column that several could take.
const std::vector<TTableField>& AddressFileFields()
{
    static const std::vector<TTableField> fields = {
        {USERTAB, USERTAB::U_CUSTNO},  {USERTAB, USERTAB::U_COMPANY},  {USERTAB, USERTAB::U_NAME},
        {USERTAB, USERTAB::U_URL},     {USERTAB, USERTAB::U_DISGROUP}, {ADDRESS, ADDRESS::A_ADRESSID},
        {ADDRESS, ADDRESS::A_NAME},    {ADDRESS, ADDRESS::A_CONTACT},  {ADDRESS, ADDRESS::A_STREET},
        {ADDRESS, ADDRESS::A_ZIPCODE}, {ADDRESS, ADDRESS::A_CITY},     {ADDRESS, ADDRESS::A_COUNTRY},
        {ADDRESS, ADDRESS::A_PHONE},   {ADDRESS, ADDRESS::A_FAX},      {ADDRESS, ADDRESS::A_EMAIL}};
    return fields;
}

// The contact stays in its own cell as well. The line must reach to ContactCell, so it needs eight
// cells or more.
void NameByContact(QStringList& line)
{
    if (line[CompanyCell].isEmpty() && line[NameCell].isEmpty())
        line[NameCell] = line[ContactCell];
}

QList<QStringList> ReadAddressFile(const QString& fileName)
{
    TNqExcel file;
    file.RemoveQuotes = true;
    file.TrimLeadingSpaces = false;
    const int count = file.LoadFromFile(fileName);
    file.FitSeparator(2);
    RefuseReadErrors(file);
    const int fieldCount = int(AddressFileFields().size());
    QList<QStringList> lines;
    // Asks for at least as many cells as there are fields, because later code indexes them
    // directly, and for all columns of a wider file, so that headings at its end are seen too.
    for (int row = 0; row < count; ++row)
        if (QStringList line; file.ReadRow(row, std::max(fieldCount, file.GetColumnCount()), line))
            lines += line;
    if (lines.isEmpty())
        return {};

    const TColumns columns = FindColumns(lines.first());
    // Without headings, the number of columns is the only sign that the file has our layout.
    bool isSure = file.GetColumnCount() == fieldCount;
    QStringList leftOut;
    // A single match may be chance, as a line of data can contain a word like "Web". Two or more
    // make the first line a heading, which is then taken out of the data.
    if (columns.known.size() > 1) {
        if (!columns.HasAny({NumberCell, CompanyCell, NameCell, ContactCell}))
            throw NqException(
                TranslateText("!!Die Datei hat keine Spalte für Kundennummer, Firma oder Name.") +
                DescribeHeadings(columns.captions));
        const QStringList headings = lines.takeFirst();
        for (qsizetype column = 0; column < headings.size(); ++column)
            if (!headings[column].isEmpty() && !columns.known.contains(int(column)))
                leftOut += headings[column];
        // With headings the number of columns no longer counts: the user is asked only if a named
        // column finds no field.
        isSure = leftOut.isEmpty();
        for (QStringList& line : lines) {
            QStringList arranged;
            for (const QList<int>& parts : columns.ofFields)
                arranged += JoinParts(line, parts);
            line = arranged;
        }
    }
    // Has to wait until the cells are arranged, and comes before the question so that the user
    // sees the name that will be imported.
    std::ranges::for_each(lines, NameByContact);
    // A file with headings alone has no line left to show.
    if (!lines.isEmpty() && !isSure && !IsRightlyRead(lines.first(), columns.captions, leftOut))
        return {};
    return lines;
}
