// A drawing whose selection is changed the way a user does it: with clicks, typed values and Esc.
#pragma once
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "support/menus.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"
#include "vectorops/layout_files.h"

struct TSelectedDrawing : TEmptyDrawing {
    TSelectedDrawing()
    {
        ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, 100, 70}});
        ProtectPathsOption = ProtectLinesOption = false;
        CursorBoxHalf = 0;                     // no catching
        UiInterrupt = 0;
        LayoutAllLayers = true;
        RedrawProc = RedrawCurrentGraphic;
        Select({Start(10, 10), P(30, 10), P(30, 20), P(10, 10)});
    }
    static void Select(const TVectorArray& records)
    {
        WriteVectorFile("VekAR1.TMP", records);
        SetSelectionActive(true);
    }
    static void Click(float x, float y, MouseButton button = MouseButton::Left) { Script::Click(WorldToScreenX(x), WorldToScreenY(y), button); }
    static void Pause()                        // a click that comes while the program waits for a release is lost
    {
        for (int turn = 0; turn < 3; turn++) Script::Call([] {});
    }
    // In the pop-up menu that opens next.
    static void Choose(int entry)
    {
        MouseX = 300, MouseY = 332;
        ChooseEntry(entry);
    }
    static std::string Selected() { return SelectionActive ? Text(ReadVectorFile("VekAR1.TMP")) : "-"; }
    static std::string Layer(int layer = 0) { return Text(ReadVectorFile(LayerFileName(layer))); }
};
