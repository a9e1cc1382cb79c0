/*
 * Brings part numbers from price lists back to the spelling of the catalogue. The free functions
 * undo or imitate what other programs do to a number; TKnownNumbers files each number under
 * several such forms and tries them from the closest to the loosest. A form that fits two numbers
 * gives no result rather than a guess.
 */
#include "imports/prices/known_numbers.h"

#include "foundation/text/number_groups.h"
#include "foundation/text/search_words.h"
#include "imports/import_checks.h"
#include "imports/prices/price_rows.h"

#include <QRegularExpression>

QString CutBySpreadsheet(const QString& text)
{
    static const QRegularExpression amount("^\\d+(\\.\\d+)?$");
    static const QRegularExpression zerosBefore("^0+(?=\\d)");
    // Zeros at the end go only behind a dot: 4700 stays, 410.30 becomes 410.3, and 9270.00 becomes
    // "9270.", whose dot is cut off below.
    static const QRegularExpression zerosBehind("(\\.\\d*?)0+$");
    if (!text.contains(amount))
        return text;
    QString cut = QString(text).remove(zerosBefore).replace(zerosBehind, "\\1");
    if (cut.endsWith(u'.'))
        cut.chop(1);
    return cut;
}

QString WithoutZerosBefore(const QString& text)
{
    // One digit always stays, and "0815A" or "0410.3" is left alone.
    static const QRegularExpression zeros("^0+(?=\\d+$)");
    return QString(text).remove(zeros);
}

QString AsTyped(const QString& text)
{
    QString typed = WithoutUnseenLetters(WithTypedLetters(text));
    for (QChar& character : typed)
        if (character.isSpace())
            character = u' ';
    return typed.startsWith(u'\'') ? typed.sliced(1) : typed;
}

// Some programs write a whole amount as "4711.0", and a number in a workbook has a decimal comma.
QString AsStoredNumber(const QString& text)
{
    // The comma is replaced first, so "4711,0" becomes "4711.0" and then "4711".
    static const QRegularExpression comma("^(\\d+),(\\d+)$"), amount("^(\\d+)\\.0$");
    return QString(text).replace(comma, "\\1.\\2").replace(amount, "\\1");
}

QString WithoutAdditions(const QString& text) { return WithoutFootnoteMarks(AsStoredNumber(AsTyped(text))); }

// The star of an exchange part counts as a letter.
static QStringList GroupsWithStar(const QString& number)
{
    QStringList groups = GroupsOfNumber(number);
    if (number.endsWith(u'*') && !groups.isEmpty())
        groups.last() += u'*';
    return groups;
}

// Short numbers without their marks may be others by chance.
static QString CoreOf(const QStringList& groups)
{
    constexpr qsizetype shortest = 5;
    const QString core = groups.join(QString());
    return core.size() < shortest ? QString() : core;
}

void TKnownNumbers::Add(const QString& number)
{
    // A number added twice would otherwise clash with itself and empty its own forms.
    if (number.isEmpty() || Contains(number))
        return;
    const auto add = [&](QHash<QString, QString>& numbers, const QString& form) {
        // The empty entry stays in place, so a third number can't claim the form.
        if (!form.isEmpty())
            numbers[form] = numbers.contains(form) ? QString() : number;
    };
    const QStringList groups = GroupsWithStar(number);
    m_byAmount.insert(CutBySpreadsheet(number), number);
    add(m_byGroups, groups.join(u' '));
    add(m_byCore, CoreOf(groups));
}

QString TKnownNumbers::Find(const QString& listed, const std::function<bool(const QString&)>& isListed) const
{
    const QString typed = AsTyped(listed);
    for (const QString& form : {listed, typed})
        if (Contains(form))
            return form;
    const QString stored = AsStoredNumber(typed);
    const bool isAmount = stored != typed;
    // "9270,10" can only mean 9270.10. "9270,1" may also be a 9270.10 that lost its zero, so it
    // goes on to FindAlike.
    if (isAmount && Contains(stored) && CutBySpreadsheet(stored) != stored)
        return stored;  // with its zeros
    const auto isOther = [&](const QString& number) { return number != stored && isListed(number); };
    const QString withStar = stored.left(stored.lastIndexOf(u'*') + 1);  // "0815*" of "0815*¹"
    const QString found = withStar.isEmpty() ? QString() : FindAlike(withStar, isAmount, isOther);
    return found.isEmpty() ? FindAlike(WithoutFootnoteMarks(stored), isAmount, isOther) : found;
}

QString TKnownNumbers::FindAlike(const QString& form, bool isAmount,
                                 const std::function<bool(const QString&)>& isOther) const
{
    // Only an amount is looked up without zeros at its end; other numbers lose just those in
    // front.
    QStringList alike = !isAmount && Contains(form)
                            ? QStringList(form)
                            : m_byAmount.values(isAmount ? CutBySpreadsheet(form) : WithoutZerosBefore(form));
    if (alike.isEmpty()) {
        const QStringList groups = GroupsWithStar(form);
        const QString core = CoreOf(groups);
        // Marks may be missing on one side only: two numbers with different marks never meet by
        // their cores.
        alike = {m_byGroups.value(groups.join(u' ')), m_byGroups.value(core),
                 groups.size() == 1 ? m_byCore.value(core) : QString()};
        alike.removeAll(QString());
        alike.removeDuplicates();
    }
    // If 9270.1 and 9270.10 are both known, "9270,1" is clear only when the list names 9270.10 as
    // well.
    alike.removeIf(isOther);
    return alike.size() == 1 ? alike.front() : QString();
}
