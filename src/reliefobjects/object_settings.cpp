#include "reliefobjects/object_settings.h"

#include "relief/dialog/panel.h"
#include "relief/dialog/point_markers.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/relief_settings.h"
#include "relief/work_files.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "ui/palettes.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int PlainRow = 257, SwitchedOff = 265, ObjectsShown = 261, PoolShown = 262;

int ChooseAtTop(std::string title, std::vector<TPopupMenuEntry> entries)
{
    TPopupMenuRecord menu;
    InitPanelPopup(menu);
    menu.Y = WorkTop + 32;
    menu.Title = std::move(title);
    menu.Entries = std::move(entries);
    return ShowPanelPopup(menu);
}

void RunPalette(int title, const std::vector<TObjectKind>& kinds)
{
    std::vector<TPopupMenuEntry> entries;
    for (const auto kind : kinds) entries.push_back({ObjectKindTitle(kind), std::string(FindReliefObjectKind(kind)->icon), PlainRow});
    if (const int chosen = ChooseAtTop(GetProgramText(title), entries); chosen > 0) CreateReliefObject(kinds[chosen - 1]);
}

TPopupMenuEntry SwitchEntry(int text, bool on, int stateWhenOn)
{
    return {GetProgramText(text), on ? "Eingabe" : "Abbruch", on ? stateWhenOn : SwitchedOff};
}

}  // namespace

void ReliefObjectSettingsCommand()
{
    const int chosen = ChooseAtTop(GetProgramText(2274), {
        {GetProgramText(2102), "Eingabe", PlainRow},
        SwitchEntry(2360, ShowObjectVectors, ObjectsShown),
        SwitchEntry(4456, ShowPoolVectors, PoolShown),
        {GetProgramText(1087), "PaletteAusw", PlainRow},
    });
    switch (chosen) {
    case 1: EditVEZParameters(); break;
    case 2: LayerActive[ReliefObjectLayer] = ShowObjectVectors = !ShowObjectVectors; break;
    case 3: ShowPoolVectors = !ShowPoolVectors; break;
    case 4: EditColorTable(RefreshView); break;
    }
    RefreshView();
}

void EditVEZParameters()
{
    auto general = GetParam(GeneralBlock);
    auto relief = GetParam(NewReliefBlock);
    struct T { bool recompute; float heightLimit; bool helpNotes; } values{relief.AutoRecompute != 0, relief.HeightLimit, general.HelpNotesOn != 0};
    const bool accepted = EditSettings(values, 6006, {
        {4239, &T::recompute},
        {4240, &T::heightLimit, Row::Number(1, 10000)},
        {4242, &T::helpNotes},
    }, {.Dimmed = false});
    if (!accepted) return;
    relief.AutoRecompute = values.recompute;
    relief.HeightLimit = values.heightLimit;
    relief.ObjectLimitsSet = 1;
    general.HelpNotesOn = values.helpNotes;
    PutParam(GeneralBlock, general);
    PutParam(NewReliefBlock, relief);
}

void PatternObjectPalette()
{
    RunPalette(2124, {ObjectGrid, ObjectWall, ObjectPatternInContour, ObjectHammerEffect, ObjectSand, ObjectPatternAlongLine, ObjectCord, ObjectChain,
                      ObjectRotationBand, ObjectOrnamentPoint, ObjectSpiral});
}

void SpecialFormsPalette()
{
    RunPalette(4455, {ObjectMirrorSection, ObjectBallSurface, ObjectDirectionSurface, ObjectMirrorApex, ObjectLineBalance, ObjectSurface,
                      ObjectContourGradient, ObjectCharacterProjection, ObjectEllipse, ObjectPolyradius, ObjectSurface3D, ObjectPolylineBalance,
                      ObjectCylinderInContour, ObjectWeave, ObjectWeaveAlongLine});
}

void RunReliefHeightProbe()
{
    if (!RequireReliefCells()) return;
    ClearStatusLine();
    ProbeReliefHeight();
    RestoreButtonBar();
}
