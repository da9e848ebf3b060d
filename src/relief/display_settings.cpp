#include "relief/display_settings.h"

#include <utility>

#include "relief/dialog/selection_vectors.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_settings.h"
#include "relief/relief_to_picture.h"
#include "relief/shading.h"
#include "relief/work_files.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/status_line.h"

namespace {

int StateOf(bool inForce) { return inForce ? EntryChosen : 1; }

TOperation PaletteChoice(const TDialogText& text, int kind)
{
    const auto choose = [kind] {
        auto settings = GetParam(ViewBlock);
        settings.PaletteKind = uint16_t(kind);
        PutParam(ViewBlock, settings);
        ApplyPaletteSetting();
        RedrawRelief();
    };
    return {text, "PaletteAusw", choose, StateOf(GetParam(ViewBlock).PaletteKind == kind)};
}

void EditColors()
{
    EditColorTable(RedrawRelief);
    RedrawRelief();
}

}  // namespace

bool ReliefDisplaySettingsMenu()
{
    auto settings = GetParam(NewReliefBlock);
    bool changed = false;
    const auto kind = [&](int text, const char* icon, uint8_t shown) {
        const auto choose = [&, shown] { changed = std::exchange(settings.DisplayKind, shown) != shown; };
        return TOperation{text, icon, choose, StateOf(settings.DisplayKind == shown)};
    };
    const auto vectors = [&](int text, bool& shown) {
        return TOperation{GetProgramText(text) + ":" + GetProgramText(shown ? 100 : 101), "RelKont", [&] { shown = !shown, changed = true; }};
    };
    RunOperationMenu(UndimmedMenu(2118), {
        kind(4435, "PaletteAusw", ShownByHeight), kind(4436, "RasterCut", ShownGrey), kind(4437, "RenderLicht", ShownInColors),
        vectors(2360, ShowObjectVectors), vectors(4438, ShowPoolVectors),
    });
    PutParam(NewReliefBlock, settings);
    return changed;
}

void ReliefShadingPaletteMenu()
{
    std::vector choices{
        PaletteChoice(3098, GreyPalette), PaletteChoice(4440, BlueishPalette), PaletteChoice(4441, GreyReversedPalette),
        PaletteChoice(5801, PicturePaletteKind),
    };
    int number = 1;
    for (const int kind : {int(MagentaToWhitePalette), int(BlueToWhitePalette), 1008, 1011, 1013})
        choices.push_back(PaletteChoice(GetProgramText(4439) + " " + std::to_string(number++), kind));
    choices.push_back({4426, "FilterKontrast", EditColors});
    RunOperationMenu(UndimmedMenu(1087), choices);
}

void ReliefGraphicMenu()
{
    if (!RequireReliefCells()) return;
    RunOperationMenu(UndimmedMenu(738), {
        {2777, "GrafikZoomP", [] { ZoomWindow("", ModeRelief); }},
        {2224, "GRAFIKALLES", ZoomToRelief},
        {4436, "RasterCut", [] { RedrawView("", ModeReliefInGrey); }},
        {697, "Relief", RedrawRelief},
        {3906, "RenderLicht", ReliefRenderView},
        {4426, "FilterKontrast", EditColors},
        {2520, "HGRLADEN", [] { ImportPictureCommand(); }},
        {4443, "PixelBild", ExportReliefPicture},
        {3342, "EXPGRAFI", WorkFrameMenu},
    });
}

void ShowReliefScreenPicture()
{
    if (!RequireReliefCells()) return;
    RedrawView("", ModeReliefInGrey | ModeWithoutPlate);
    PrintStatusLine(-1, GetProgramText(2263));
    WaitMouseRelease();
    WaitForInput();
    RedrawRelief();
}
