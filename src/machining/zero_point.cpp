#include "machining/zero_point.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "platform/form.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"

namespace {

struct TZeroPlace {
    float across, up;                         // shares of the job's width and height
};
constexpr TZeroPlace Places[] = {
    {0, 1},    {0.5f, 1},    {1, 1},
    {0, 0.5f}, {0.5f, 0.5f}, {1, 0.5f},
    {0, 0},    {0.5f, 0},    {1, 0},
};
constexpr size_t TypedPlace = std::size(Places);

constexpr int PreviewLeft = 29, PreviewTop = 29, PreviewWidth = 360, PreviewHeight = 322, SmallestPreview = 144, ButtonSize = 36;
constexpr uint32_t Black = 0x000000, Blue = 0x0000FF, Red = 0xD00000;

struct TCorner { float x, y; };               // the job's lower left one

class TZeroPointForm {
public:
    explicit TZeroPointForm(std::string_view file);
    std::optional<TCorner> Run();             // how far the job has to move

private:
    void AddPreview();
    void AddFrameValues();
    void AddTypedCorner();
    void TakeTypedCorner();
    void Paint(TCanvas& canvas) const;
    void Choose(size_t place);
    void ShowTypedCorner(bool shown);
    size_t PresentPlace() const;
    TCorner CornerAt(size_t place) const;

    TForm form{515, 480, GetProgramText(4100)};
    TVectorArray job;
    TExtentsRecord box;
    float width = 0, height = 0, scale = 1;
    size_t chosen = TypedPlace;
    TCorner typed{};
    std::array<int, TypedPlace + 1> buttons{};
    std::array<int, 4> frameValues{};         // X0, X1, Y0, Y1
    std::vector<int> typedControls;           // the fields for X and Y first
    bool typing = false;
};

// Two letters and a blank each, and the typed place behind them.
std::string CaptionOf(size_t place) { return TrimTrailingBlanks(GetProgramText(5283, 39).substr(3 * place, 3)); }

std::string Millimetres(float value) { return RealToText(9, 3, value + 0.0); }

TZeroPointForm::TZeroPointForm(std::string_view file) : job(ReadVectorFile(file)), box(ScanExtentsXY(file))
{
    if (IsEmptyExtents(box)) box = {{KindBoxMin, 0, 0}, {KindBoxMax, 0, 0}};
    width = box.max.x - box.min.x, height = box.max.y - box.min.y;
    scale = 1 / std::max({width / PreviewWidth, height / PreviewHeight, 1e-6f});
    typed = {box.min.x, box.min.y};
    AddPreview();
    AddFrameValues();
    AddTypedCorner();
    form.Button({425, 395, 505, 423}, "Esc", [this] { form.Close(0); });
    form.Button({425, 435, 505, 463}, "OK", [this] { typing ? TakeTypedCorner() : form.Close(1); }, true);
    form.OnClose([this] {                     // Esc leaves the typed corner first
        const bool closes = !typing;
        ShowTypedCorner(false);
        return closes;
    });
    Choose(PresentPlace());
}

void TZeroPointForm::AddPreview()
{
    const int across = std::clamp(int(width * scale) + 1, SmallestPreview, PreviewWidth);
    const int up = std::clamp(int(height * scale) + 1, SmallestPreview, PreviewHeight);
    const int left = PreviewLeft + (PreviewWidth - across) / 2, top = PreviewTop + (PreviewHeight - up) / 2;
    form.PaintBox({left, top, left + across, top + up}, [this](TCanvas& canvas) { Paint(canvas); });
    for (size_t i = 0; i < TypedPlace; i++) {
        const int x = left + int(Places[i].across * float(across)) - ButtonSize / 2, y = top + int((1 - Places[i].up) * float(up)) - ButtonSize / 2;
        buttons[i] = form.Button({x, y, x + ButtonSize, y + ButtonSize}, CaptionOf(i), [this, i] { Choose(i); });
    }
    buttons[TypedPlace] = form.Button({455, 255, 455 + ButtonSize, 255 + ButtonSize}, CaptionOf(TypedPlace), [this] { ShowTypedCorner(true); });
}

void TZeroPointForm::AddFrameValues()
{
    const auto add = [this](int left, int line, const std::string& caption, float value) {
        const int top = 395 + 24 * line;
        form.Label({left, top, left + 110, top + 20}, caption);
        return form.Label({left + 110, top, left + 200, top + 20}, Millimetres(value));
    };
    const auto frame = GetProgramText(4101);
    add(10, 0, GetProgramText(3334) + " dx", width);
    add(220, 0, GetProgramText(3335) + " dy", height);
    frameValues = {add(10, 1, frame + " X0", 0), add(10, 2, frame + " X1", 0), add(220, 1, frame + " Y0", 0), add(220, 2, frame + " Y1", 0)};
}

void TZeroPointForm::AddTypedCorner()
{
    constexpr int left = 54, top = 115;
    const auto at = [](int x, int y, int across, int up) { return TRect{left + x, top + y, left + x + across, top + y + up}; };
    const int panel = form.PaintBox(at(0, 0, 310, 150), [](TCanvas& canvas) {
        canvas.SetPen(0x808080);
        canvas.SetBrush(0xE0E0E0);
        canvas.Rectangle({0, 0, canvas.Width(), canvas.Height()});
    });
    const int x = form.Edit(at(165, 38, 120, 22), RealToText(3, 3, typed.x)), y = form.Edit(at(165, 64, 120, 22), RealToText(3, 3, typed.y));
    typedControls = {
        x, y, panel,
        form.Label(at(8, 8, 294, 20), GetProgramText(4103)),
        form.Label(at(25, 40, 130, 20), GetProgramText(4102) + " X"),
        form.Label(at(25, 66, 130, 20), GetProgramText(4102) + " Y"),
        form.Button(at(25, 105, 80, 28), GetProgramText(TextCancel), [this] { ShowTypedCorner(false); }),
        form.Button(at(205, 105, 80, 28), "OK", [this] { TakeTypedCorner(); }),
    };
}

void TZeroPointForm::TakeTypedCorner()
{
    const auto x = EvaluateNumberInput(form.Text(typedControls[0])), y = EvaluateNumberInput(form.Text(typedControls[1]));
    typed = {x.error ? +box.min.x : x.value, y.error ? +box.min.y : y.value};
    Choose(TypedPlace);
}

void TZeroPointForm::ShowTypedCorner(bool shown)
{
    typing = shown;
    for (const int control : typedControls) form.Show(control, shown);
    if (!shown) return;
    form.Focus(typedControls.front());
    form.Do(typedControls.front(), TEditCommand::SelectAll);
}

void TZeroPointForm::Paint(TCanvas& canvas) const
{
    const float left = (float(canvas.Width() - 1) - width * scale) / 2, bottom = (float(canvas.Height() - 1) + height * scale) / 2;
    canvas.SetPen(Blue);
    canvas.Rectangle({0, 0, canvas.Width(), canvas.Height()});
    canvas.SetPen(Black);
    for (const auto& r : job) {
        const bool starts = r.kind == KindContour || (r.kind == KindPoint && r.z <= PenUpDepth);
        if (!starts && r.kind != KindPoint && r.kind != KindLine && r.kind != KindPenUp) continue;
        const int x = int(std::lround(left + (r.x - box.min.x) * scale)), y = int(std::lround(bottom - (r.y - box.min.y) * scale));
        if (starts) canvas.MoveTo(x, y);
        else canvas.LineTo(x, y);
    }
}

TCorner TZeroPointForm::CornerAt(size_t place) const
{
    return place == TypedPlace ? typed : TCorner{-Places[place].across * width, -Places[place].up * height};
}

size_t TZeroPointForm::PresentPlace() const
{
    const auto isPresent = [this](TCorner at) { return std::abs(at.x - box.min.x) < SamePointDistance && std::abs(at.y - box.min.y) < SamePointDistance; };
    size_t place = 0;
    while (place < TypedPlace && !isPresent(CornerAt(place))) place++;
    return place;
}

void TZeroPointForm::Choose(size_t place)
{
    chosen = place;
    ShowTypedCorner(false);
    for (size_t i = 0; i < buttons.size(); i++) {
        const auto caption = CaptionOf(i);
        form.SetText(buttons[i], i == chosen ? '[' + caption + ']' : caption);
        form.SetTextColor(buttons[i], i == chosen ? Red : Black);
    }
    const auto corner = CornerAt(chosen);
    const float values[] = {corner.x, corner.x + width, corner.y, corner.y + height};
    for (size_t i = 0; i < frameValues.size(); i++) form.SetText(frameValues[i], Millimetres(values[i]));
}

std::optional<TCorner> TZeroPointForm::Run()
{
    if (!form.Run()) return {};
    const auto corner = CornerAt(chosen);
    return TCorner{corner.x - box.min.x, corner.y - box.min.y};
}

}  // namespace

void ChooseMachiningZeroPoint(std::string_view file)
{
    DimScreen(80);
    const auto shift = TZeroPointForm(file).Run();
    UndimScreen();
    if (shift && std::max(std::abs(shift->x), std::abs(shift->y)) >= SamePointDistance) TransformFilePoints(file, {MovePoints, shift->x, shift->y});
}
