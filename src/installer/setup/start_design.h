// TStartDesign: how the maker of a catalogue wants the installer's start screen.
#pragma once

#include "configuration/config.h"

#include <QRect>

class TStartDesign
{
public:
    explicit TStartDesign(const TArvConfig& config) : m_config(config) {}

    bool IsWanted() const;
    QString Picture() const;  // the picture's file; empty when there is none
    QString Name() const;     // of the catalogue; may be empty, as may the text below it
    QString Text(const QString& language) const;
    bool IsNameTransparent() const;
    QString Link() const;

    // Where a control stands. What the design doesn't say stays as it is; a control is never larger than the
    // screen.
    bool HasPlace(const QString& control) const;
    // The scale is that of the picture, whose pixels the places count.
    QRect PlaceOf(const QString& control, const QRect& usual, const QSize& screen, double scale = 1) const;

private:
    int Version() const;
    QString Decode(const QString& text) const;

    const TArvConfig& m_config;
};
