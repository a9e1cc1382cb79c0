/*
 * Takes the text of a DXF file apart into groups, these into entities, and files the entities by
 * section, table and block. The constructor keeps a fixed order: ReadGroups, the cut at each code
 * 0, ReadSection at each ENDSEC, and Arrange last, when all places are known. Each layer only
 * views the one below: groups the bytes, entities m_groups, blocks m_entities. So neither vector
 * may grow once something points into it. Unreadable numbers in values become 0, but a file that
 * yields no entities is refused.
 */
#include "pictures/vector/dxf_file.h"

#include "foundation/text/encodings.h"
#include "pictures/raster/raster.h"
#include "pictures/vector/vector_canvas.h"

#include <QStringDecoder>
#include <charconv>
#include <cmath>
#include <ranges>

namespace {

template <typename T>
std::optional<T> Parse(QByteArrayView text)
{
    text = text.trimmed();
    T value = 0;
    // from_chars takes no plus sign, so that is stepped over. It stops at the first character that
    // doesn't fit: "12 mm" gives 12, and "1.5" read as int gives 1.
    const auto result = std::from_chars(text.begin() + text.startsWith('+'), text.end(), value);
    return result.ec == std::errc() ? std::optional(value) : std::nullopt;
}

QByteArrayView TakeLine(QByteArrayView& bytes)
{
    // A last line without a line break takes all that is left, so repeated calls come to an end.
    const qsizetype end = bytes.indexOf('\n');
    const QByteArrayView line = end < 0 ? bytes : bytes.first(end);
    bytes = bytes.sliced(end < 0 ? bytes.size() : end + 1);
    return line.endsWith('\r') ? line.chopped(1) : line;
}

// By its name in the header: "ANSI_1250", "DOS852", "ISO8859-2"
int CodePageNamed(const QByteArray& name)
{
    static const QHash<QByteArray, int> withoutNumber = {
        {"GB2312", 936}, {"BIG5", 950}, {"KSC5601", 949}, {"JOHAB", 1361}};
    if (withoutNumber.contains(name))
        return withoutNumber[name];
    // What stands before the number is cut off: "ISO8859-", "DOS" or "ANSI_". So "DOS852" gives
    // 852 and "ISO8859-2" 28592. A name without digits there gives 0.
    const qsizetype digits = name.startsWith("ISO8859") ? 8 : name.startsWith("DOS") ? 3 : 5;
    return name.mid(digits).toInt() + (digits == 8 ? 28590 : 0);
}

}  // namespace

double TDxfGroup::Number() const
{
    const double number = Parse<double>(value).value_or(0);
    // from_chars also reads "inf" and "nan", which would spread through all coordinates reckoned
    // from them.
    return std::isfinite(number) ? number : 0;
}

int TDxfGroup::Integer() const { return Parse<int>(value).value_or(0); }

QString TDxfGroup::Text() const
{
    // Letters beyond ASCII in a code page seldom form valid UTF-8, so a decoding error tells the
    // two apart. Plain ASCII reads the same in both.
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(value);
    return decoder.hasError() ? CodePageToWide(value, codePage) : text;
}

std::vector<TDxfGroups> DxfPartsOf(TDxfGroups groups, int code)
{
    // Groups before the first one with the code belong to no part. For code 304, the codes 302,
    // 10, 304, 10, 304 give two parts: 304, 10 and 304.
    std::vector<TDxfGroups> parts;
    auto start = std::ranges::find(groups, code, &TDxfGroup::code);
    while (start != groups.end()) {
        const auto end = std::ranges::find(start + 1, groups.end(), code, &TDxfGroup::code);
        parts.emplace_back(start, end);
        start = end;
    }
    return parts;
}

const TDxfGroup* TDxfEntity::Find(int code) const
{
    const auto found = std::ranges::find(groups, code, &TDxfGroup::code);
    return found != groups.end() ? &*found : nullptr;
}

double TDxfEntity::Number(int code, double otherwise) const
{
    const TDxfGroup* group = Find(code);
    return group ? group->Number() : otherwise;
}

int TDxfEntity::Integer(int code, int otherwise) const
{
    const TDxfGroup* group = Find(code);
    return group ? group->Integer() : otherwise;
}

QByteArray TDxfEntity::Name(int code) const
{
    const TDxfGroup* group = Find(code);
    return group ? group->value.trimmed().toByteArray().toUpper() : QByteArray();
}

QList<double> TDxfEntity::Numbers(int code) const
{
    QList<double> numbers;
    for (const TDxfGroup& group : groups) {
        if (group.code == code)
            numbers << group.Number();
    }
    return numbers;
}

QList<QPointF> TDxfEntity::Points(int xCode) const
{
    // The y code lies 10 above the x code, and the n-th x goes with the n-th y. A y that is
    // missing at the end counts as 0.
    const QList<double> ys = Numbers(xCode + 10);
    QList<QPointF> points;
    for (const double x : Numbers(xCode))
        points << QPointF(x, ys.value(points.size()));
    return points;
}

TDxfFile::TDxfFile(const QByteArray& bytes)
{
    ReadGroups(bytes);
    for (auto start = m_groups.cbegin(); start != m_groups.cend();) {
        // The group with code 0 gives the type and is not among the entity's own groups.
        const auto end = std::ranges::find(start + 1, m_groups.cend(), 0, &TDxfGroup::code);
        m_entities.push_back({start->value.trimmed(), {start + 1, end}});
        start = end;
    }
    auto sectionStart = m_entities.cbegin();
    for (auto entity = sectionStart; entity != m_entities.cend(); ++entity) {
        if (entity->type == "SECTION")
            sectionStart = entity;
        else if (entity->type == "ENDSEC" && entity != sectionStart)
            ReadSection({sectionStart, entity});
    }
    if (entities.empty())
        RefuseDrawing();
    Arrange(entities);
    // The head of a block must stay its first entity, so only what follows is sorted.
    for (const TDxfEntities block : std::as_const(blocks))
        Arrange(block.subspan(1));
}

void TDxfFile::ReadGroups(QByteArrayView bytes)
{
    const size_t mostGroups = PictureMemoryLimit() / 4 / sizeof(TDxfGroup);
    if (bytes.startsWith("\xEF\xBB\xBF"))
        bytes = bytes.sliced(3);
    int codePage = TDxfGroup().codePage;
    for (bytes = bytes.trimmed(); !bytes.isEmpty();) {
        const std::optional<int> code = Parse<int>(TakeLine(bytes));
        // Dropping one line, not two, brings codes and values back into step.
        if (!code)
            continue;  // some programs leave a line of another format between two entities
        const QByteArrayView value = TakeLine(bytes);
        if (m_groups.size() == mostGroups)
            RefuseDrawing();
        if (*code == 0 && value.trimmed() == "EOF")
            return;
        // The group behind the variable's name holds the code page, and each group from there on
        // keeps it for its Text.
        if (!m_groups.empty() && m_groups.back().value.trimmed() == "$DWGCODEPAGE")
            codePage = CodePageNamed(value.trimmed().toByteArray().toUpper());
        m_groups.push_back({*code, codePage, value});
    }
}

// People bring parts to the front or to the back. That moves nothing in the file, but is noted after it.
void TDxfFile::Arrange(TDxfEntities drawn)
{
    const auto handleOf = [](const TDxfEntity& entity) { return entity.Name(5).toULongLong(nullptr, 16); };
    if (std::ranges::none_of(drawn, [&](const auto& entity) { return m_places.contains(handleOf(entity)); }))
        return;
    std::vector<std::pair<quint64, TDxfEntity>> ordered;
    for (const TDxfEntity& entity : drawn) {
        // These follow the entity they are part of, so they take its key and stay behind it.
        const bool belongsToLast =
            entity.type == "VERTEX" || entity.type == "ATTRIB" || entity.type == "SEQEND";
        const quint64 handle = handleOf(entity);
        // What wasn't moved sorts by its own handle: if 2A has the place 2C, and 2C the place 2A,
        // they change places around 2B.
        ordered.emplace_back(belongsToLast && !ordered.empty() ? ordered.back().first
                                                               : m_places.value(handle, handle),
                             entity);
    }
    // Must be stable, as parts share the key of their owner and would else lose their order.
    std::ranges::stable_sort(ordered, {}, &std::pair<quint64, TDxfEntity>::first);
    // The sorted copies go back into the same stretch of m_entities, so the spans that view it see
    // the new order.
    std::ranges::copy(std::views::values(ordered), m_entities.begin() + (drawn.data() - m_entities.data()));
}

void TDxfFile::ReadSection(TDxfEntities section)
{
    const TDxfEntity& head = section.front();
    if (head.Name(2) == "ENTITIES")
        entities = section.subspan(1);
    // Variables of the header have no code 0, so all of them are groups of the SECTION entity
    // itself, each value behind its name.
    for (size_t i = 1; i < head.groups.size(); ++i) {
        if (head.groups[i - 1].value.trimmed() == "$LTSCALE")
            lineTypeScale = head.groups[i].Number();
    }
    // The section's first entity, which is no BLOCK, stands for "no block open"; an ENDBLK is then
    // passed over.
    auto blockStart = section.begin();
    for (auto entity = section.begin(); entity != section.end(); ++entity) {
        if (entity->type == "LAYER") {
            layers[entity->Name(2)] = *entity;
        } else if (entity->type == "LTYPE") {
            lineTypes[entity->Name(2)] = *entity;
        } else if (entity->type == "DIMSTYLE") {
            dimensionStyles[entity->Name(2)] = *entity;
        } else if (entity->type == "BLOCK_RECORD") {
            blockNames[entity->Name(5)] = entity->Name(2);
        } else if (entity->type == "BLOCK") {
            blockStart = entity;
        } else if (entity->type == "ENDBLK" && blockStart->type == "BLOCK") {
            blocks[blockStart->Name(2)] = {blockStart, entity};
            blockStart = section.begin();
        } else if (entity->type == "SORTENTSTABLE") {
            // Each part pairs a group 331 with the group 5 behind it. The table's own handle, if
            // before the first 331, stays out.
            for (const TDxfGroups moved : DxfPartsOf(entity->groups, 331)) {
                const TDxfEntity names = {"", moved};
                m_places[names.Name(331).toULongLong(nullptr, 16)] = names.Name(5).toULongLong(nullptr, 16);
            }
        }
    }
}
