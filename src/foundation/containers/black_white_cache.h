// TBlackWhiteCache2Strings: remembers which pairs of texts were found good (white) or bad (black).
#pragma once

#include "foundation/containers/binary_tree.h"

class TBlackWhiteCache2Strings
{
public:
    void AddBlack(const QString& a, const QString& b) { m_blackList.AddStrings({a, b}); }
    void AddWhite(const QString& a, const QString& b) { m_whiteList.AddStrings({a, b}); }
    bool IsBlack(const QString& a, const QString& b) const { return m_blackList.ContainsStrings({a, b}); }
    bool IsWhite(const QString& a, const QString& b) const { return m_whiteList.ContainsStrings({a, b}); }

private:
    TNqStringsBTree m_blackList;
    TNqStringsBTree m_whiteList;
};
