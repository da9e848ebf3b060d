#include "reliefmachining/exchange/exchange_menus.h"

#include <span>

#include "relief/heights_and_boxes.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_formats.h"
#include "relief/relief_to_picture.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/dxf_faces.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/exchange/height_data.h"
#include "reliefmachining/exchange/point_import.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/program_texts.h"
#include "ui/main_caption.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"

namespace {

struct TFormat {
    std::string_view name;                    // behind the program text, if there is one
    const char* icon;
    void (*run)();
    int text = 0;
};

constexpr TFormat DxfFacesIn{"DXF-3DFace:*.DXF", "FilterDXF", [] { ImportDxf3DFaceAsRelief(); }};
constexpr TFormat PhotoIn{"Photo:PCX,BMP,GIF,JPG,TIF", "PixelBild", [] { ImportPictureCommand(); }};
constexpr TFormat Imports[] = {
    {"LANG:*.RLF", "FilterLANG", ImportLangReliefCommand},
    {":*.LG1", "RelLineImport", [] { ImportPointsAsRelief(PointsOfLg1); }, 2230},
    {":*.*", "RelLineImport", [] { ImportPointsAsRelief(PointsOfNcProgram); }, 2231},
    {"Baublys:*.BFF", "Baublys", ImportBaublysReliefCommand},
    {":DOC,ASC,FIA", "MasterCam", [] { ImportPointsAsRelief(PointsXyz); }, 2464},
    {":*.DXF", "FilterDXF", [] { ImportPointsAsRelief(PointsOfDxf); }, 5816},
    {"WinPC-NC:CNC,MES", "_WINPCNC", [] { ImportPointsAsRelief(PointsOfWinPcNc); }},
    {"ACSYS:*.*", "_ACSYS", [] { ImportPointsAsRelief(PointsOfAcsys); }},
    {"Mach 3:*.TXT", "_Mach3", [] { ImportPointsAsRelief(PointsOfMach3); }},
    {"NCGraf:NC,DXF", "_CNCGRAF", [] { ImportPointsAsRelief(PointsOfNcGraf); }},
    {"Kuhlmann:ASC,DXF,IBL,MF", "Kuhlmann", [] { ImportPointsAsRelief(PointsOfKuhlmann); }},
    {"Gauß-Krüger:*.*"_t, "_GAUSSKRUEGER", [] { ImportPointsAsRelief(PointsGaussKrueger); }},
    {"STL:*.STL", "STL3DSystems", [] { if (ImportStlAsRelief()) OfferReliefZeroShift(); }},
    DxfFacesIn,
    PhotoIn,
    {"3D-Scanner:*.DAT", "Scanner", ImportHeightDataCommand},
};
constexpr TFormat FewImports[] = {
    {"STL:*.STL", "STL3DSystems", [] { if (ImportStlAsRelief()) ShiftReliefOrigin(ZeroAtTop); }},
    DxfFacesIn,
    PhotoIn,
};

constexpr TFormat ConnectedStlOut{"", "STL3DSystems", [] { ExportReliefFile(ExportStlConnected); }, 5814};
constexpr TFormat DxfFacesOut{"DXF-3DFace", "FilterDXF", [] { ExportReliefFile(ExportDxfFaces); }};
constexpr TFormat BmpOut{"", "PixelBild", ExportReliefBmp, 2233};
constexpr TFormat Exports[] = {
    {"LANG RLF", "FilterLANG", ExportLangReliefCommand},
    {"STL (CAD)", "STL3DSystems", [] { ExportReliefFile(ExportStl); }},
    {"", "STL3DSystems", [] { ExportReliefFile(ExportStlClosed); }, 5813},
    ConnectedStlOut,
    DxfFacesOut,
    {"", "MaschFraes", ExportReliefIsoPoints, 5815},
    {"", "PixelBild", ExportReliefPcx, 2232},
    BmpOut,
    {"", "PixelBild", ExportReliefPicture, 4163},
    {"TIFF 16Bit", "PixelBild", ExportReliefTiff16},
    {"VDA", "SurfSpline", [] { ExportReliefFile(ExportVda); }},
    {"3D-Scanner DAT", "Scanner", ExportHeightDataCommand},
};
constexpr TFormat FewExports[] = {ConnectedStlOut, DxfFacesOut, BmpOut};

// The hints are the texts that follow the title.
void RunFormatMenu(std::span<const TFormat> formats, int title, int hints, const char* picture)
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(title), .PictureName = picture, .PictureWidth = 60,
                          .PictureHeight = 36};
    for (int hint = 1; hint <= hints; hint++) menu.HintLines.push_back(GetProgramText(title + hint));
    for (const auto& format : formats) menu.Entries.push_back({(format.text ? GetProgramText(format.text) : "") + std::string(format.name), format.icon});
    if (ShowPopupMenu(menu) > 0) formats[menu.Chosen - 1].run();
}

void RunImportMenu(std::span<const TFormat> formats)
{
    RunFormatMenu(formats, 2227, 2, "ReliefImport");
    UpdateMainCaption();
}

void RunExportMenu(std::span<const TFormat> formats)
{
    if (RequireReliefCells()) RunFormatMenu(formats, 2234, 3, "ReliefExport");
}

}  // namespace

void ReliefImportMenu() { RunImportMenu(Imports); }
void ReliefImportMenuShort() { RunImportMenu(FewImports); }
void ReliefExportMenu() { RunExportMenu(Exports); }
void ReliefExportMenuShort() { RunExportMenu(FewExports); }
