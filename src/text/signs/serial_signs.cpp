#include "text/signs/serial_signs.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "edit/overlay.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "text/missing_fonts.h"
#include "text/signs/serial_run.h"
#include "text/signs/sign_frames.h"
#include "text/text_lists.h"
#include "text/text_options.h"
#include "ui/drawing.h"
#include "ui/forms/text_editor.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/alignment_grid.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"

namespace {

using TSettings = TSerialSignSettings;

constexpr std::string_view ListFile = "SERTXT.TXT";
constexpr int MostLines = 20;                 // on a sign
constexpr int MessageTooHigh = 334, MessageNotAllFit = 1169, TextSettings = 1203;

// --- the settings --------------------------------------------------------------------------------

void DrawSerialSignCells(const TSettings& settings)
{
    constexpr int outline = 12;
    for (const auto& sign : SerialSignBoxes(settings, PlateExtents)) {
        const auto inner = InnerBoxOfSign(settings, sign);
        SetDrawMode(CopyMode, outline);
        DrawWorldRect(sign);
        SetLineStyle(4, DashedLine, 1);
        DrawWorldRect(inner);
        SetLineStyle(0, SolidLine, 1);
    }
}

void WarnWhenTooHigh(const TSettings& settings)
{
    if (!LinesFitSign(settings)) ErrorBox(MessageTooHigh);
}

// The factor and the width exclude each other.
void SetWidth(TSettings& settings, char widthKind, float value)
{
    constexpr int invalidInput = 1610, widerThanSign = 1201;
    const bool fixed = widthKind == 'B';
    if (std::abs(value) < (fixed ? 0.1f : 0.01f)) return InfoBox(GetProgramText(invalidInput));
    auto& line = settings.LineTemplate;
    line.widthKind = widthKind;
    line.widthFactor = fixed ? 0 : value;
    line.lineWidth = fixed ? value : 0;
    if (std::abs(line.lineWidth) > settings.SignWidth * (1 - (settings.InsetLeft + settings.InsetRight) / 100)) ErrorBox(widerThanSign);
}

template <class T>
TLiveField NumberField(int caption, T& record, float T::* field, float min, float max)
{
    return Live::Number(caption, FieldOf(record, field), min, max, [&record, field](float value) { SetFieldOf(record, field, value); });
}

std::vector<TLiveField> SettingsFields(TSettings& s)
{
    using T = TSettings;
    using L = TTextLineRecord;
    constexpr float largestInset = 49.99f;
    auto& line = s.LineTemplate;
    const auto corner = [](int vertical) { return GetProgramText(3328) + ' ' + GetProgramText(vertical); };
    return {
        NumberField(1177, s, &T::SignWidth, 0.1f, 1000),
        NumberField(1178, s, &T::SignHeight, 0.1f, 1000),
        NumberField(1179, s, &T::GapX, 0, 1000),
        NumberField(1180, s, &T::GapY, 0, 1000),
        Live::Shown(2846, IntToText(SerialSignCapacity(s, PlateExtents))),

        NumberField(1181, s, &T::InsetLeft, 0, largestInset).InNewGroup(),
        NumberField(1182, s, &T::InsetBottom, 0, largestInset),
        NumberField(1183, s, &T::InsetRight, 0, largestInset),
        NumberField(1184, s, &T::InsetTop, 0, largestInset),
        Live::Picked(1185, TextOptionCaption(line.alignment),
                     [&] { line.alignment = uint8_t(ChooseAlignment(GetProgramText(1199), line.alignment).value_or(line.alignment)); }),

        Live::Whole(1186, s.SignCount, 1, 900, [&](int count) { s.SignCount = int16_t(count); }).InNewGroup(),
        Live::Whole(1187, s.LinesPerSign, 1, MostLines, [&](int count) { s.LinesPerSign = int16_t(count); WarnWhenTooHigh(s); }),
        Live::Choice(3524, {corner(3331), corner(3329)}, s.StartCorner != 0, [&](int chosen) { s.StartCorner = int16_t(chosen); }),

        Live::Picked(1188, SignFrameKindText(s.FrameKind), [&] {
            s.FrameKind = int16_t(PickSignFrameKind(s.FrameKind, FramePoints));
            if (s.FrameKind != FrameNone && s.FrameLayer == line.layer) s.FrameLayer = int16_t((line.layer + 1) % LayerCount);    // it is milled in another way
        }).InNewGroup(),
        s.FrameKind == FrameNone ? Live::Shown(1189, "") : Live::Layer(1189, s.FrameLayer, [&](int layer) { s.FrameLayer = int16_t(layer); }),

        Live::Switch(1190, line.caseMode == 'K', [&](bool on) { line.caseMode = on ? 'K' : 'G'; }).InNewGroup(),
        Live::Picked(1191, ExtractFilePart(line.font, 'N'), [&] { ChooseFontOfLine(line); }),
        Live::Number(1192, line.height, 0.1f, 100, [&](float height) { line.height = height; WarnWhenTooHigh(s); }),
        Live::Number(1193, line.widthFactor, -10, 10, [&](float factor) { SetWidth(s, 'V', factor); }).Dimmed(line.widthKind == 'B'),
        Live::Number(1194, line.lineWidth, -999, 999, [&](float width) { SetWidth(s, 'B', width); }).Dimmed(line.widthKind != 'B'),
        NumberField(1195, line, &L::slant, -45, 45),
        NumberField(1196, line, &L::letterSpacing, 0, 10),
        NumberField(1197, line, &L::lineSpacing, 0, 100),
        Live::Layer(1198, line.layer, [&](int layer) { line.layer = int16_t(layer); }),
    };
}

// --- the list ------------------------------------------------------------------------------------

std::vector<std::string> ReadList(TListUse use) { return FileThere(ListFile) ? ReadListLines(ListFile, use) : std::vector<std::string>(); }

void EditList()
{
    if (FileThere(ListFile) || WriteListLines(ListFile, {})) EditTextFile(ExpandPath(ListFile));
}

void DrawListPreview(const TPopupWindowRecord& window, std::span<const std::string> lines)
{
    constexpr int title = 2428, lineHeight = 13;
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(title));
    DrawSunkenBox(window.X1 + 4, window.Y1 + 27, window.X2 - 4, window.Y2 - 4);
    SetPenColor(ColorBlack);
    int y = window.Y1 + 32;
    for (auto line = lines.begin(); line != lines.end() && y + lineHeight < window.Y2 - 4; ++line, y += lineHeight)
        DrawTextDialogFont(window.X1 + 8, y, FitTextToWidth(*line, window.X2 - window.X1 - 16));
}

// --- the menu ------------------------------------------------------------------------------------

class TSerialSignMenu {
public:
    void Run();

private:
    int Choose() const;
    void EditSettings();
    void EditMarks();
    void TurnTableIntoList();
    std::optional<TSerialRun> MakeSignsOnce(const TTextLineRecord& line, TSerialMode mode, std::span<const std::string> list);
    void TellWhatIsLeft(const TSerialRun& run, TSerialMode mode) const;
    bool MakeSigns(TSerialMode mode);         // true: the menu's work is done
    void Store();

    TSettings settings = GetParam(SerialSignBlock);
    bool unsaved = false;
};

void TSerialSignMenu::Store()
{
    PutParam(SerialSignBlock, settings);
    unsaved = false;
}

int TSerialSignMenu::Choose() const
{
    constexpr int title = 1202, previewWidth = 220, previewHeight = 160;
    constexpr struct { int text; const char* icon; } entries[] = {
        {TextSettings, "Schild"}, {2448, "AKTNAVIG"}, {1204, "TEXEDIT"}, {3993, "_TextExcel"}, {1205, "SchErzeug"}, {1206, "SchMulti"},
    };
    const auto list = ReadList(ListToShow);
    TPopupWindowRecord preview(ScreenMaxX - previewWidth, ScreenMaxX, 0, previewHeight - 2);
    OpenPopupWindowSlot([&] { DrawListPreview(preview, list); }, preview);
    DrawListPreview(preview, list);
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = previewHeight, .Title = GetProgramText(title),
                          .HintLines = {GetProgramText(2198), GetProgramText(2199), GetProgramText(2200)}, .DimBackground = false};
    SetPopupPicture("SerienSchild", 150, 100, menu);
    for (const auto& entry : entries) menu.Entries.push_back({GetProgramText(entry.text), entry.icon});
    return ShowPopupMenu(menu);
}

void TSerialSignMenu::EditSettings()
{
    constexpr int title = 1176;
    const auto before = settings;
    RedrawToExtentsInMode(ViewBesideLiveForm(PlateExtents), ModeDrawing);
    const bool accepted = RunLiveForm({.Title = GetProgramText(title), .Fields = [&] { return SettingsFields(settings); },
                                       .Redraw = [] { RedrawInMode(ModeDrawing); }});
    if (accepted) unsaved = true;
    else settings = before;
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    if (accepted && SerialSignCapacity(settings, PlateExtents) < settings.SignCount) ErrorBox(MessageNotAllFit);
}

void TSerialSignMenu::EditMarks()
{
    struct TMarks { std::string number, list; } marks{{settings.NumberMark}, {settings.ListMark}};
    if (!::EditSettings(marks, 2448, {{2446, &TMarks::number, Row::Text(1)}, {2447, &TMarks::list, Row::Text(1)}})) return;
    if (!marks.number.empty()) settings.NumberMark = marks.number[0];
    if (!marks.list.empty()) settings.ListMark = marks.list[0];
    Store();
}

void TSerialSignMenu::TurnTableIntoList()
{
    const int cells = FileThere(ListFile) ? SplitCellsIntoLines(ListFile, settings.ListMark) : 0;
    if (cells == 0) return;
    settings.LinesPerSign = int16_t(std::min(cells, MostLines));
    Store();
}

std::optional<TSerialRun> TSerialSignMenu::MakeSignsOnce(const TTextLineRecord& line, TSerialMode mode, std::span<const std::string> list)
{
    constexpr int noText = 78, signsMade = 2101;
    if (list.empty()) {
        ErrorBoxText(TextLines({noText, 2198, 2199, 2200}));       // with the way to them
        return {};
    }
    const int obstacle = !LinesFitSign(settings) ? MessageTooHigh : SerialSignCapacity(settings, PlateExtents) == 0 ? MessageNotAllFit : 0;
    if (obstacle) {
        ErrorBox(obstacle);
        return {};
    }
    auto header = ReadTextStoreHeader();
    header.plate = PlateExtents;
    auto signs = settings;
    signs.LineTemplate = line;
    const auto run = LayoutSerialSignsFromList(signs, mode, list, PlateExtents, header);
    if (!RequireFonts(run.lines) || !StoreSigns({header, run.lines}, SignFrames(settings.FrameKind, run.signs), settings.FrameLayer)) return {};
    Store();
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    ShowStatusMessage(IntToText(int(run.signs.size())) + '/' + IntToText(settings.SignCount) + ' ' + GetProgramText(signsMade));
    if (run.storeFull) ErrorBox(MessageTooManyLines);
    return run;
}

// The next plate would begin with the same texts and numbers again.
void TSerialSignMenu::TellWhatIsLeft(const TSerialRun& run, TSerialMode mode) const
{
    constexpr int unused = 6930, tooFewSigns = 6931, plateIsFull = 6932, deleteUsed = 6933, typeNumber = 6934;
    const int signs = int(run.signs.size());
    const bool numbersLeft = run.counts && mode == SignsFromTemplate && signs < settings.SignCount;
    if (run.storeFull || (run.unused == 0 && !numbersLeft)) return;
    auto message = run.unused > 0 ? GetProgramText(unused) + ' ' + IntToText(run.unused) + "\r\n" : "";
    if (signs < SerialSignCapacity(settings, PlateExtents)) return InfoBox(message + GetProgramText(tooFewSigns));
    message += GetProgramText(plateIsFull);
    if (run.unused > 0) message += "\r\n" + GetProgramText(deleteUsed);
    if (run.counts) message += "\r\n" + GetProgramText(typeNumber);
    InfoBox(message);
}

bool TSerialSignMenu::MakeSigns(TSerialMode mode)
{
    constexpr int attention = 1505, oneTooLong = 7620, tooLong = 5773;
    enum TAnswer { Closed, Narrow, OtherSettings, ByHand };
    const auto isRow = [](const std::string& line) { return line.find('\t') != line.npos; };
    if (std::ranges::any_of(ReadList(ListToShow), isRow)) TurnTableIntoList();        // which may have been forgotten
    const auto list = ReadList(ListToEngrave);
    auto line = settings.LineTemplate;        // narrowed for these signs alone
    for (bool first = true;; first = false) {
        const auto run = MakeSignsOnce(line, mode, list);
        if (!run) return false;
        if (line.widthFactor != settings.LineTemplate.widthFactor) NoteFittedTexts();
        if (first) WarnOfMissingGlyphs(run->lines);
        int answer = ByHand;
        if (run->tooWide > 0) {
            auto message = IntToText(run->tooWide) + ' ' + GetProgramText(run->tooWide == 1 ? oneTooLong : tooLong);
            for (const int text : {3145, 3146, 3147, 3148}) message += "\r\n" + GetProgramText(text);
            answer = ShowChoiceBox(GetProgramText(attention), message,
                                   {{GetProgramText(3149), "OK"}, {GetProgramText(3150), "OK"}, {GetProgramText(2830), "Abbruch"}});
        }
        if (answer == Closed) return false;
        if (answer == ByHand) {
            TellWhatIsLeft(*run, mode);
            return true;
        }
        if (answer == OtherSettings) {
            EditSettings();
            line = settings.LineTemplate;
        } else if (line.widthKind == 'B') line.lineWidth = line.lineWidth / run->largestRatio;
        else line.widthFactor = line.widthFactor / run->largestRatio;
    }
}

void TSerialSignMenu::Run()
{
    constexpr int save = 40;
    TOverlay cells;
    cells.Add([this] { DrawSerialSignCells(settings); });
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    for (bool done = false; !done && !CloseRequested;) {
        switch (Choose()) {
        case 1: EditSettings(); break;
        case 2: EditMarks(); break;
        case 3: EditList(); break;
        case 4: TurnTableIntoList(); break;
        case 5: done = MakeSigns(SignsFromList); break;
        case 6: done = MakeSigns(SignsFromTemplate); break;
        default: done = true;
        }
        ReportCamError();
        ErrorCode = 0;
    }
    if (unsaved && AskYesNoTwoLines(GetProgramText(TextSettings), GetProgramText(save))) Store();
}

}  // namespace

void RunSerialSignMenu()
{
    const auto margins = std::exchange(PlateMargins, {});         // the signs have their own
    TSerialSignMenu().Run();
    PlateMargins = margins;
}
