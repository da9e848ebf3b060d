// A user at the machining commands, and a block of material that shows what their paths would do.
#pragma once
#include <doctest/doctest.h>

#include "edit/user.h"
#include "paths/cut_out_settings.h"
#include "paths/cuts.h"
#include "paths/end_feed.h"
#include "paths/offset_cells.h"
#include "paths/shapes.h"
#include "services/parameter_store.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "support/cutter.h"
#include "tools/milling_params.h"

// 80 x 60 mm, looked at every fifth of a millimetre. Each path cuts with the tool of its header.
class TBlock {
public:
    explicit TBlock(const TVectorArray& paths, TToolRecord tool = {})
    {
        TVectorRecord at;
        for (auto r : paths) {
            ApplyPathHeaderRecord(r, tool);
            if (r.kind == KindContour || r.kind == KindPenUp) at = {KindLine, r.x, r.y, 0};
            if (r.kind == KindPoint) at.z = r.z = tool.FEt;
            if (r.kind != KindPoint && r.kind != KindLine) continue;
            const Inspection::TLine line{{at.x, at.y, at.z}, {r.x, r.y, r.z}};
            for (const auto& piece : Inspection::InPieces(line, at.z == r.z ? 1000 : 0.05)) material.cut(piece, tool);
            at = r;
        }
    }
    float at(double x, double y) const { return float(material.at(x, y)); }

    // Of the places that are asked about; there has to be one.
    struct TDepths { float least = 1e9f, most = 0; };
    TDepths where(const std::function<bool(double x, double y)>& asked) const
    {
        TDepths found;
        for (int i = 0; i < Columns * Rows; i++) {
            const double x = i % Columns * Cell, y = i / Columns * Cell;
            if (asked(x, y)) found = {std::min(found.least, at(x, y)), std::max(found.most, at(x, y))};
        }
        REQUIRE(found.least <= found.most);
        return found;
    }
    // Distances from the contours count inwards; outside they are negative.
    TDepths between(const TVectorArray& contours, double from, double to) const
    {
        return where([&](double x, double y) {
            const double distance = DistanceTo(contours, x, y) * (Winding(contours, x, y) != 0 ? 1 : -1);
            return distance >= from && distance <= to;
        });
    }
    float deepest() const { return where([](double, double) { return true; }).most; }

private:
    static constexpr double Cell = 0.2;
    static constexpr int Columns = 401, Rows = 301;
    Inspection::TMaterial material{{}, Cell, Columns, Rows};
};

struct TMachinist : TDrawingUser {
    static constexpr int Target = 5;
    static constexpr double Far = 1000, Hair = 0.06;       // facets of round corners stray by less than a hair
    static constexpr TToolRecord EndMill{.FEt = 3, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1};

    TContourMillingParams milling{.TargetLayer = Target};
    TCutOutParams cutOut{.Layer = Target};

    TMachinist()
    {
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 80, 60}};
        StoreToolRecord(0, EndMill);
    }

    static void Draw(const TVectorArray& drawing, bool selected = true)
    {
        Restart();
        for (int layer = 0; layer <= HighestLayer; layer++) WriteVectorFile(LayerFileName(layer), layer == 0 ? drawing : TVectorArray{});
        CountAllLayers();
        if (selected) SelectWholeCurrentLayer();
    }
    void run(int command, const std::string& steps) const
    {
        PutParam(MillingBlock, milling);
        PutParam(CutOutBlock, cutOut);
        MouseButtons = MouseNone;
        CursorX = CursorY = 100;
        Plan(steps);
        RunCommand(command);
        CHECK(Script::Done());
    }
    static TVectorArray Paths(int layer = Target) { return ReadVectorFile(LayerFileName(layer)); }
    static TVectorArray Drawing()             // selected or not
    {
        ReturnSelectionToLayer();
        return Paths(0);
    }
};

inline TVectorArray LShape()
{
    TVectorArray records;
    AddContour(records, {{15, 15}, {60, 15}, {60, 32}, {35, 32}, {35, 48}, {15, 48}});
    return records;
}

inline TVectorArray PointsOf(TVectorArray paths)
{
    std::erase_if(paths, [](const auto& r) { return r.kind < KindPoint || r.kind > KindLine; });
    return paths;
}
