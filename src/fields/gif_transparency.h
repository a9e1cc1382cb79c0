// Sets the transparent colour in the bytes of a GIF file. Pixels, frames and their timing stay as they are.
#pragma once

#include <QByteArray>
#include <functional>
#include <optional>

// Asked for every frame, with the colour number of its top left pixel. No number makes the frame opaque.
using TChooseGifColor = std::function<std::optional<quint8>(quint8 firstPixel)>;

QByteArray SetGifTransparency(const QByteArray& gif, const TChooseGifColor& choose);  // empty when damaged
