#include "platform/signs.h"

#include <algorithm>
#include <map>

#include <QPixmap>

#include "platform/outline_picture.h"

namespace {

constexpr uint32_t Ink = 0xFF36424F, Blue = 0xFF1B6EC2, Paper = 0xFFFFFFFF, Wood = 0xFFE9D3B0, Yellow = 0xFFFFE7A3, Grey = 0xFFE3E8ED;

using TShapes = std::vector<TOutlineShape>;
const TOutlineShape FolderBack{"M1.5 12.5V3.5H6L7.5 5.5H14.5V12.5Z", Ink, Wood}, FolderFront{"M1.5 12.5V7.5H14.5V12.5Z", Ink, Yellow};

const struct { QStyle::StandardPixmap meaning; TShapes shapes; } Signs[] = {   // in a box of 16 x 16
    {QStyle::SP_ArrowBack, {{"M13 8H3.5M7.5 4L3.5 8L7.5 12", Ink, 0, 1.5f}}},
    {QStyle::SP_ArrowForward, {{"M3 8H12.5M8.5 4L12.5 8L8.5 12", Ink, 0, 1.5f}}},
    {QStyle::SP_FileDialogToParent, {{"M8 13V3.5M4 7.5L8 3.5L12 7.5", Ink, 0, 1.5f}}},
    {QStyle::SP_FileDialogNewFolder, {FolderBack, FolderFront, {"O12 12 4", 0, Paper}, {"M12 9V15M9 12H15", Blue, 0, 1.5f}}},
    {QStyle::SP_FileDialogListView, {{"R2.5 2.5 4 4", Ink}, {"R9.5 2.5 4 4", Ink}, {"R2.5 9.5 4 4", Ink}, {"R9.5 9.5 4 4", Ink}}},
    {QStyle::SP_FileDialogDetailedView, {{"M2 3.5H4M6 3.5H14M2 8.5H4M6 8.5H14M2 13.5H4M6 13.5H14", Ink}}},
    {QStyle::SP_DirIcon, {FolderBack, FolderFront}},
    {QStyle::SP_DirHomeIcon, {{"M3.5 7.5V14.5H12.5V7.5", Ink, Grey}, {"M1.5 8.5L8 2.5L14.5 8.5", Ink, 0, 1.5f}}},
    {QStyle::SP_FileIcon, {{"M3.5 1.5H9.5L12.5 4.5V14.5H3.5Z", Ink, Paper}, {"M9.5 1.5V4.5H12.5", Ink}}},
    {QStyle::SP_ComputerIcon, {{"R1.5 2.5 13 8", Ink, Grey}, {"M8 10.5V13.5M4.5 13.5H11.5", Ink}}},
    {QStyle::SP_DriveHDIcon, {{"R1.5 5.5 13 6", Ink, Grey}, {"M10 8.5H13", Blue, 0, 1.5f}}},
};

}  // namespace

QIcon SignOf(QStyle::StandardPixmap meaning)
{
    static std::map<int, QIcon> drawn;
    const auto* sign = std::ranges::find(Signs, meaning, [](const auto& s) { return s.meaning; });
    if (sign == std::end(Signs)) return {};
    QIcon& icon = drawn[meaning];
    if (!icon.isNull()) return icon;
    for (const int size : {16, 20, 32}) {
        const TPicture picture = DrawOutlines(sign->shapes, 16, 16, size, size);
        icon.addPixmap(QPixmap::fromImage(QImage(picture.pixels.data(), size, size, size * 4, QImage::Format_RGBA8888).copy()));
    }
    return icon;
}
