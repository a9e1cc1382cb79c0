// The records that tell a plug-in which part, drawing or document is meant.
#pragma once

#include "frame/plugin_manager.h"
#include "plugins/plugin_calls.h"

// A type of its own, so that overloading picks the other ToShortItem. It holds just a reference,
// so the subject must outlive it.
struct TPluginMenuSubject  // for the entries of popup menus, whose short record is put together differently
{
    const TItemInfoSubject& subject;
};

using TShortItem = std::array<QString, 14>;
TShortItem ToShortItem(const TItemInfoSubject& subject);
TShortItem ToShortItem(const TPluginMenuSubject& menu);

// The records point into their arguments.
template <>
struct TPluginArgument<const ArvItem*>
{
    // Takes either kind of subject; the overloads of ToShortItem decide which 14 texts the record
    // gets.
    template <typename TSubject>
    explicit TPluginArgument(const TSubject& subject) : texts(ToShortItem(subject))
    {
        std::ranges::transform(texts, record.texts, ToPluginText);
    }
    // The pointer leads into this object and must not be used after it is gone.
    operator const ArvItem*() const { return &record; }

    TShortItem texts;
    ArvItem record = {sizeof(ArvItem), {}};
};

template <>
struct TPluginArgument<const ArvAnsiItem*>
{
    template <typename TSubject>
    explicit TPluginArgument(const TSubject& subject)
    {
        // The converted bytes are kept in a member before any pointer is taken, because the record
        // needs them after this constructor has ended.
        std::ranges::transform(ToShortItem(subject), texts.begin(), &WideToCp1252);
        // An empty text is passed as null, not as a pointer to an empty string.
        std::ranges::transform(texts, record.texts, [](const QByteArray& text) {
            return text.isEmpty() ? nullptr : text.constData();
        });
    }
    operator const ArvAnsiItem*() const { return &record; }

    // As many as TShortItem has, since the first transform writes here without checking for the
    // end.
    std::array<QByteArray, 14> texts;
    ArvAnsiItem record = {sizeof(ArvAnsiItem), {}};
};

template <>
struct TPluginArgument<const ArvItemEx*>
{
    explicit TPluginArgument(const TItemInfoSubject& subject);
    operator const ArvItemEx*() const { return &record; }

    std::array<QString, 17> texts;
    TWideBuffer pathAssemblies, pathVersions;
    ArvItemEx record = {sizeof(ArvItemEx), {}, nullptr, nullptr};
};

template <>
struct TPluginArgument<const ArvRelatedInfo*>
{
    explicit TPluginArgument(const TRelInfoData& request);
    operator const ArvRelatedInfo*() const { return &record; }

    TRelInfoData request;
    TWideBuffer pathAssemblies, pathVersions;
    ArvRelatedInfo record = {};
};

TRelInfoData ReadRelatedInfo(const ArvRelatedInfo& record);
