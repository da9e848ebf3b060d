#include "reliefobjects/object_dialog.h"

#include <algorithm>
#include <map>
#include <utility>

#include "relief/dialog/point_markers.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/work_files.h"
#include "reliefobjects/object_grids.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "reliefobjects/object_storing.h"
#include "reliefobjects/recompute.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr int TextNoProfile = 2693, TextPreview = 3297, TextInactive = 4244;
constexpr int ColorHighlighted = ColorRed, AcceptRow = 33, BoxSlot = 2;

class TMarksShown {                           // the object's contours and marks, after every redraw
public:
    explicit TMarksShown(const TReliefObject& object) : outer(std::exchange(shown, &object)), before(std::exchange(ViewContents.overlay, Draw)) {}
    ~TMarksShown()
    {
        shown = outer;
        ViewContents.overlay = before;
        FreeMarkerBackgrounds();
    }
    TMarksShown(const TMarksShown&) = delete;

private:
    static void Draw()
    {
        FreeMarkerBackgrounds();
        DrawVectors(shown->contours, ColorHighlighted);
        shown->DrawMarks();
    }
    static inline const TReliefObject* shown = nullptr;
    const TReliefObject* outer;
    void (*before)();
};

// What a new object is offered may be the profile of another drawing's object.
bool OthersMayName(std::string_view file, int objectNumber)
{
    const auto name = UpperCaseGerman(FileBaseName(file) + ExtractFilePart(file, 'E'));
    return objectNumber == 0 || std::ranges::any_of(ReadAllObjectProperties(), [&](const auto& line) {
        return line.first != objectNumber && UpperCaseGerman(line.second).find(name) != std::string::npos;
    });
}

// The profile files that a dialog has met: those it made go unless they are needed, those it changed come back after a cancel.
class TDialogProfiles {
public:
    void supply(std::string& name, int type)
    {
        const auto file = ObjectFile(name);
        if (!file.empty()) {
            if (!name.starts_with('#') && !before.contains(file)) before[file] = ReadWholeFile(file);
            return;
        }
        if (!FileBaseName(name).empty()) InfoBox(FileMissingText(name));
        name = type == ProfileLineOfAnyFile ? "" : DefaultToolProfileFile("", {}, type);       // guide curves have an editor of their own
        made.push_back(name);
    }
    // A profile that others count on stays as it is: the changed curve gets the next free name. So does a drawn one, in the box.
    void choose(const TObjectRow& row, int objectNumber)
    {
        const auto file = ObjectFile(*row.profile);
        const auto free = row.profileType == ProfileLineOfAnyFile ? FreeProjectName("LEITK", ".PLI") : NextFreeProjectName("", row.profileType);
        const bool shared = !file.empty() && std::ranges::count(made, file) == 0 && OthersMayName(file, objectNumber);
        const auto theirs = shared ? ReadWholeFile(file) : "";
        made.push_back(free);
        const auto named = *row.profile;
        row.choose();
        if (*row.profile != named)
            if (const auto copy = TakeIntoProject(*row.profile); !copy.empty()) *row.profile = copy;
        if (!shared || ObjectFile(*row.profile) != file) return;
        const auto changed = ReadWholeFile(file);
        if (changed != theirs && WriteWholeFile(file, theirs) && WriteWholeFile(free, changed)) *row.profile = free;
    }
    void putBack() const
    {
        for (const auto& [file, bytes] : before)
            if (FileThere(file) && !bytes.empty() && ReadWholeFile(file) != bytes) WriteWholeFile(file, bytes);
    }
    void dropUnless(const std::vector<std::string*>& needed) const
    {
        for (const auto& file : made)
            if (!file.empty() && std::ranges::none_of(needed, [&](const auto* name) { return ObjectFile(*name) == file; })) DeleteFileIfThere(file);
    }

private:
    std::vector<std::string> made;
    std::map<std::string, std::string> before;
};

class TObjectDialog {
public:
    explicit TObjectDialog(TReliefObject& edited) : object(edited) {}
    ~TObjectDialog() { EndPreview(); }        // also when the memory ran out
    TObjectDialog(const TObjectDialog&) = delete;
    bool Run();

private:
    TReliefObject& object;
    TObjectRows rows;
    TDialogProfiles profiles;
    const std::string* shownProfile = nullptr;
    TReliefGrid below;                        // once it was needed
    TDependence belowIsFor = OnItself;
    bool previewed = false, accepted = false;
    std::function<void()> afterwards = [] {};

    void MakeRows();
    bool Turn();                              // false: the user leaves
    bool Check();
    bool FindReliefBelow();
    std::optional<TReliefGrid> Compute();
    void Preview();
    void EndPreview();
    void Accept();
    void Close();
};

void TObjectDialog::MakeRows()
{
    for (const auto& row : object.Rows())
        if (row.profile) profiles.supply(*row.profile, row.profileType);
    rows = object.Rows();                     // some show those names
    if (!shownProfile || std::ranges::find(rows, shownProfile, &TObjectRow::profile) == rows.end()) {
        const auto first = std::ranges::find_if(rows, [](const auto& row) { return row.profile != nullptr; });
        shownProfile = first == rows.end() ? nullptr : first->profile;
    }
    if (object.HasPreview()) rows.push_back(ObjectRow::Action(TextPreview, "1_VTRANSICHT32", [this] { Preview(); }));
    rows.push_back(ObjectRow::Action(object.AcceptText(), FindReliefObjectKind(object.kind)->icon, [this] { Accept(); }));
    rows.back().entry.State = AcceptRow;
}

bool TObjectDialog::Turn()
{
    MakeRows();
    RefreshView();
    TPopupWindowRecord box;
    const bool withBox = object.HasBox() || shownProfile;
    if (withBox) OpenRightPanelWindow(BoxSlot, box);
    const TScreenRegion inside{true, box.X1, box.Y1, box.X2, box.Y2};
    if (object.HasBox()) object.DrawBox(inside);
    else if (shownProfile) ShowProfilePreview(ObjectFile(*shownProfile), inside);

    TPopupMenuRecord menu;
    InitPanelPopup(menu);
    menu.Y = WorkTop + (withBox ? 160 : 32);
    menu.Title = object.Title();
    for (const auto& row : rows) menu.Entries.push_back(row.entry);
    const int chosen = ShowPanelPopup(menu);
    if (CloseRequested) return false;
    if (chosen == MenuNone) return !object.MayCancel();
    if (chosen < 0) return true;

    const auto& row = rows[chosen - 1];
    if (row.leaves) {
        afterwards = row.choose;
        return false;
    }
    if (row.profile) {
        shownProfile = row.profile;
        profiles.choose(row, object.number);
    }
    else row.choose();
    return !accepted && !object.abandoned;
}

bool TObjectDialog::Check()
{
    if (std::ranges::none_of(rows, [](const auto& row) { return row.profile && ObjectFile(*row.profile).empty(); })) return object.Check();
    InfoBox(GetProgramText(TextNoProfile));
    return false;
}

// Blank, unless the object builds on it: then the relief as it is, or for a stored object what those before it make.
bool TObjectDialog::FindReliefBelow()
{
    if (!below.empty() && belowIsFor == object.Dependence()) return true;
    belowIsFor = object.Dependence();
    const bool onRelief = belowIsFor == OnReliefBelow;
    below = onRelief && object.number == 0 ? ReliefToShape(previewed ? ReliefBackupFile : ReliefFileName) : BlankRelief();
    std::vector<std::string> failures;
    if (onRelief && object.number > 0 && !CombineObjects(ReadObjectLayer(), object.place, below, failures)) below = {};
    return !below.empty();
}

std::optional<TReliefGrid> TObjectDialog::Compute()
{
    ErrorCode = 0;
    if (!FindReliefBelow()) return {};
    auto grid = GridOfObject(object, below, KeepAsPreview);
    if (!grid) TellObjectProblem(object);
    return grid;
}

void TObjectDialog::Preview()
{
    if (!Check()) return;
    if (!object.IsActive()) InfoBox(GetProgramText(TextInactive));
    const auto grid = Compute();
    if (!grid || (!previewed && !BackupRelief())) return;
    previewed = true;

    // With nothing to compare or multiply with, the object shows as it is.
    const int mode = object.combineMode & ~CombineInactive;
    const bool needsRelief = mode == CombineMin || mode == CombineScale || mode == CombineClear;
    auto shown = below;
    CombineGrids(shown, *grid, belowIsFor == OnReliefBelow || !needsRelief ? mode : CombineCopy);
    SaveWorkGrid(shown, ReliefFileName);
}

// Computed while the user can still mend what is wrong. The grid is kept, so storing it costs no second time.
void TObjectDialog::Accept() { accepted = Check() && (!object.IsActive() || object.contours.empty() || Compute()); }

void TObjectDialog::EndPreview()
{
    if (std::exchange(previewed, false)) RestoreRelief();
}

void TObjectDialog::Close()
{
    ErrorCode = 0;
    EndPreview();
    TPropertyValues line;
    if (accepted) object.Values(line);
    else profiles.putBack();
    profiles.dropUnless(line.Files());
}

bool TObjectDialog::Run()
{
    {
        const TMarksShown marks(object);
        while (Turn()) {}
        Close();
    }
    afterwards();
    return accepted;
}

}  // namespace

bool TakeVectors(TReliefObject& object, std::span<const TVectorRecord> vectors)
{
    object.contours = PlainContours(vectors);
    if (FindReliefObjectKind(object.kind)->takes == ClosedContours) DropHeights(object.contours);     // an area's edge has no heights
    return RequireSuitableVectors(object);
}

bool RequireSuitableVectors(const TReliefObject& object)
{
    const int takes = FindReliefObjectKind(object.kind)->takes, classes = ClassesOfContours(object.contours);
    if (classes != 0 && (takes == OwnVectors || (classes & ~takes) == 0) && object.Suits()) return true;
    ErrorBox(MessageUnsuitable);
    return false;
}

TVectorArray PickMoreVectors(int promptText)
{
    const size_t before = SelectionActive ? LoadActiveVectors().size() : 0;
    WaitMouseRelease();
    PrintStatusLine(-1, GetProgramText(promptText));
    SignalBeep();
    PickVectors(PoolFile, PickAddsInPlateColor | PickWithoutUndo);
    RefreshStatusLine();
    const auto picked = SelectionActive ? LoadActiveVectors() : TVectorArray();
    return PlainContours(std::span(picked).subspan(std::min(before, picked.size())));
}

bool CreateReliefObject(int kind)
{
    const auto object = NewReliefObject(kind);
    return object && CreateReliefObject(*object);
}

bool CreateReliefObject(TReliefObject& object)
{
    const TProjectCopies copies;
    const auto& kind = *FindReliefObjectKind(object.kind);
    const bool picks = kind.takes != OwnVectors;
    if (!RequireRelief() || (!picks && !ReturnSelectionToFile(PoolFile))) return false;
    const bool hasVectors = !picks || (FinishVectorOperation(kind.command) && TakeVectors(object, LoadActiveVectors()));
    const bool accepted = hasVectors && object.Begin() && TObjectDialog(object).Run();

    // Back to the pool in any case: from there they become an object in one step, which undo takes back.
    object.poolRecords = SelectionActive ? LoadActiveVectors().size() : 0;
    const bool stored = ReturnSelectionToFile(PoolFile) && accepted && object.Store();
    RefreshView();
    return stored;
}

bool OpenReliefObjectDialog(size_t index)
{
    const TProjectCopies copies;
    const auto object = ReadObjectLayer().load(index);
    if (!object || !RequireRelief() || !RequireSuitableVectors(*object) || !ReturnSelectionToFile(PoolFile)) return false;
    object->place = index;
    SaveActiveVectors(object->contours);      // for points to snap to. It is no selection, which a crash would bring back as vectors
    const bool accepted = object->Reopen() && TObjectDialog(*object).Run();
    ClearSelection();
    const bool stored = accepted && object->Store();
    RefreshView();
    return stored;
}
