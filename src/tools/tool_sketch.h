// A tool as a side view to scale, and as a line of text.
#pragma once
#include <string>

#include "services/tool_record.h"
#include "ui/widgets/popup_window.h"

enum TToolSketchKind { SketchStandard = 0, SketchDrilling = 2, SketchShape = 3, SketchWithFeed = 4, SketchWithInfeed = 5 };
void DrawToolSketch(int x1, int y1, int x2, int y2, const TToolRecord& tool, int kind = SketchStandard);
void DrawToolOfIndex(int x1, int y1, int x2, int y2, int index);           // of the tool table; below 0 an empty box

class TToolPanel {                            // the layer's tool in a window beside a dialog, for as long as it lives
public:
    TToolPanel(const TToolRecord& shown, int x, int y, int sketchKind = SketchStandard);
private:
    void Draw() const;
    TToolRecord tool;
    int kind;
    TPopupWindowRecord window;
};

std::string ToolLabel(const TToolRecord& tool);            // "T3 FrS=0.100 FWi=30.000 SnR=2.000 FEt= 1.000  name"
