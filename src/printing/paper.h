// Papers and their codes. All lengths of printing are tenths of a millimetre.
#pragma once

#include <QSize>
#include <optional>

constexpr int TenthsPerInch = 254;

// The codes are those that layouts store; 1 to 118 have a size.
namespace PaperCode {
constexpr int OfPrinter = -1;  // whatever the printer is set to
constexpr int Letter = 1;
constexpr int A3 = 8;
constexpr int A4 = 9;
constexpr int Custom = 256;  // given by width and height
}  // namespace PaperCode

namespace PageOrientation {
constexpr int Portrait = 1;
constexpr int Landscape = 2;  // and so is every other value
}  // namespace PageOrientation

struct TPageFormat
{
    int paperCode = PaperCode::OfPrinter;
    int orientation = PageOrientation::Portrait;
    int width = 2100;
    int height = 2970;

    bool IsLandscape() const { return orientation != PageOrientation::Portrait; }
    bool operator==(const TPageFormat&) const = default;
};

std::optional<QSize> GetPaperSize(int paperCode);
bool IsSamePaper(QSize a, QSize b);  // within a millimetre
int FindPaperCode(QSize size);       // Custom when no paper is so large
