#include "ui/thumbnails.h"

#include "shell/services/program_texts.h"
#include "shell/services/quiet_files.h"

TThumbnailSources ThumbnailSources;

bool HasThumbnail(std::string_view file)
{
    static constexpr std::string_view known[] = {
        ".BMP", ".GIF", ".H2R", ".HRL", ".HRP", ".HRS", ".JPEG", ".JPG", ".LG1", ".PCX", ".PLI", ".PRO", ".RLF", ".SLD", ".SOR", ".STL", ".TIF", ".TIFF",
    };
    return std::ranges::find(known, UpperCaseGerman(SplitFileName(file).extension)) != std::end(known);
}

void DrawThumbnail(Canvas&, std::string_view, bool) {}         // the painters follow
