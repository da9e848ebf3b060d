// A window with a work area of 1000 x 700 pixels, a plate of 300 x 200 mm and an empty drawing of sixteen layers.
#pragma once
#include "platform/script.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/palettes.h"
#include "ui/work_area.h"

struct TEmptyDrawing {
    TEmptyDrawing()
    {
        Script::Start();
        LoadProgramTexts(ProgramFolder + "Voxa.TX0");
        OpenParameterStore();
        ScreenMaxX = 1279, ScreenMaxY = 1023, SidePanelX = 1100;
        WorkLeft = 0, WorkTop = 50, WorkRight = 1000, WorkBottom = 750;
        LayerBarRegion = {true, 1100, 100, 1120, 900};
        SetStandardPalette();
        PolygonColorIndex = ColorWhite;
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 300, 200}};
        DisplayFlags = 0;
        HighestLayer = 15;
        CurrentLayer = 0;
        LayerActive.fill(1);
        FreeUndoStores();
        ClearSelection();
        for (int layer = 0; layer <= HighestLayer; layer++) CreateEmptyFile(LayerFileName(layer));
        CountAllLayers();
        RedrawToExtents("", PlateExtents, ModeDrawing);
    }
};

// Every information box that comes is left with OK.
struct TBoxesAnswered {
    TBoxesAnswered() { BeforeBoxProc = [] { Script::PressButton("OK"); }; }
    ~TBoxesAnswered() { BeforeBoxProc = nullptr; }
    TBoxesAnswered(const TBoxesAnswered&) = delete;
};
