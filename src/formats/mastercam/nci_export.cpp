#include "formats/mastercam/nci_export.h"

#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "post/dialects.h"
#include "post/writer.h"
#include "services/logged_files.h"
#include "store/path_moves.h"
#include "store/tool_table.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

enum TNciCode { NciRapid = 0, NciLine = 1, NciClockwise = 2, NciCounterClockwise = 3, NciFirstTool = 1001, NciNextTool = 1002, NciEnd = 1003 };
constexpr double SameFeed = -1, RapidFeed = -2;

std::string Reals(std::initializer_list<double> values)    // "12.5 12.": the point tells them from whole numbers
{
    std::string text;
    for (const double value : values) {
        const auto number = ShortNumber(value);
        text.append(text.empty() ? "" : " ").append(number).append(IsOneOf('.', number) ? "" : ".");
    }
    return text;
}

struct TNciWriter {
    std::string home;
    std::string text = {};
    TToolRecord tool = {.Off = 0, .VXY = 1, .EVZ = 1, .Spd = 1000};
    int mountedTool = 0;
    float lastFeed = 0;
    TPlanePoint at = {};
    float depth = 0;
    bool moved = false;
    std::optional<TPlanePoint> waitingStart = {};
    std::optional<TVectorRecord> arcCentre = {};

    void block(int code, const std::string& numbers)
    {
        AddLine(text, std::to_string(code));
        AddLine(text, numbers);
    }
    double feedWord(float feed) { return std::exchange(lastFeed, feed) == feed ? SameFeed : feed * 1000.0; }
};

void WriteHeader(TNciWriter& out)
{
    out.block(1011, "0. 0. 0. 0. 0. 0. 0. 0. 0. 0.");
    out.block(1012, "0 0 1 0 0 0 0 0 0 0");
    out.block(1013, std::string(NciToolShape));
}

void Move(TNciWriter& out, TNciCode code, TPlanePoint to, float depth, double feedWord)
{
    out.block(code, "0 " + Reals({to.x, to.y, -depth, feedWord}));
    out.at = to;
    out.depth = depth;
    out.moved = true;
}

void Retract(TNciWriter& out)
{
    if (out.depth != -out.tool.Off) Move(out, NciRapid, out.at, -out.tool.Off, RapidFeed);
}

void ChangeTool(TNciWriter& out)
{
    const auto number = std::to_string(out.tool.WSt) + ' ';
    out.block(out.mountedTool == 0 ? NciFirstTool : NciNextTool,
              "0 1 1 " + number + number + number + "0 " + ShortNumber(out.tool.Spd, 0) + ' ' + Reals({out.tool.VXY}) + " 0 0. 0. 0. " + out.home + " 0 1.");
    out.mountedTool = out.tool.WSt;
}

void StartContour(TNciWriter& out)
{
    const auto start = std::exchange(out.waitingStart, std::nullopt);
    if (!start) return;
    const bool otherTool = out.tool.WSt != out.mountedTool;
    if (out.moved || !otherTool) Retract(out);             // the first tool comes from above
    if (otherTool) ChangeTool(out);
    Move(out, NciRapid, *start, -out.tool.Off, RapidFeed);
}

void WriteArc(TNciWriter& out, const TVectorRecord& centre, TPlanePoint end)
{
    out.block(centre.z != 0 ? NciCounterClockwise : NciClockwise, "0 0 " + Reals({end.x, end.y, centre.x, centre.y, -out.depth, out.feedWord(out.tool.VXY)}));
    out.at = end;
}

void CutTo(TNciWriter& out, const TVectorRecord& r)
{
    StartContour(out);
    const bool onTheSpot = SamePlace(PlaceOf(r), out.at);
    if (const auto centre = std::exchange(out.arcCentre, std::nullopt)) WriteArc(out, *centre, PlaceOf(r));
    else if (!onTheSpot || r.z != out.depth) Move(out, NciLine, PlaceOf(r), r.z, out.feedWord(onTheSpot ? +out.tool.EVZ : +out.tool.VXY));
}

std::optional<TVectorRecord> AskNciEndValues()
{
    using T = TDinIsoSettings;
    auto settings = ReadDinIsoSettings();
    const auto any = Row::Number(-9999.999f, 9999.999f);
    if (!EditSettings(settings, 1301, {{220, &T::EndPositionX, any}, {221, &T::EndPositionY, any}, {227, &T::SafeHeight, any}}))
        return Fail(ErrorAborted), std::nullopt;
    StoreDinIsoSettings(settings);
    return TVectorRecord{KindPenUp, settings.EndPositionX + MachineZeroX, settings.EndPositionY + MachineZeroY, settings.SafeHeight};
}

}  // namespace

std::string WriteNci(const TVectorArray& records, const TVectorRecord& home)
{
    TNciWriter out{Reals({home.x, home.y, home.z})};
    WriteHeader(out);
    for (const auto& r : MovesAtTrueDepths(records, 0)) {
        if (r.kind == KindContour) out.waitingStart = PlaceOf(r);
        else if (r.kind == KindArcCentre) out.arcCentre = r;
        else if (r.kind == KindLine) CutTo(out, r);
        else if (r.kind != KindToolPlunge || r.z >= 0) ApplyPathHeaderRecord(r, out.tool);
    }
    if (out.moved) Retract(out);
    out.block(NciEnd, out.home);
    return std::move(out.text);
}

void ExportMastercamNci(std::string_view file)
{
    const auto job = BeginExport(file, ".NCI", LayersWithDepth);
    const auto home = job ? AskNciEndValues() : std::nullopt;
    const auto records = home ? WithFittedArcs(job->records, {.mode = ArcsWithDirection}) : std::nullopt;
    if (records) WriteExportFile(job->name, WriteNci(*records, *home));
}
