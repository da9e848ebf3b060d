#include "formats/control_program_output.h"

#include <string>

#include "documents/drawing_export.h"
#include "formats/dxf/dxf_export.h"
#include "formats/eps/eps_export.h"
#include "formats/hpgl/hpgl_export.h"
#include "formats/import_export.h"
#include "post/dialects.h"
#include "post/writer.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"

namespace {

using S = TDinIsoSettings;

enum TDataFormat { HpglData = -1, DxfData = -2, EpsData = -3 };    // else the number of an NC dialect
enum TArgument { NoArgument, DataNameAlone, DataFile, DataFileAndRestore };

struct TControlProgram {
    int type;
    std::string_view extension;                            // of its data file
    int format;
    TText<255> S::* program = nullptr;                     // to be started
    TArgument argument = NoArgument;
    TText<255> S::* data = &S::StoredOutputFile;           // two always read the same file
};
constexpr TControlProgram Programs[] = {
    {1, ".NCP", 9, &S::EditaskProgram, DataNameAlone},
    {2, ".ISO", 50, &S::GPiloteProgram, DataFile},
    {3, ".NCP", 9, &S::IselRemoteProgram, DataFileAndRestore},
    {4, ".TMP", 58, &S::WinPcNcProgram},
    {5, ".TMP", HpglData, &S::WinPcNcProgram},
    {6, ".DIN", 115, nullptr, NoArgument, &S::KineticDataFile},
    {7, ".TAP", 86, nullptr, NoArgument, &S::Mach3DataFile},
    {8, ".DXF", DxfData, &S::GieTecProgram},
    {9, ".PLT", HpglData, &S::GieTecProgram},
};
constexpr TControlProgram WinPcNcWithEps{8, ".TMP", EpsData, &S::WinPcNcProgram};      // the two menus give type 8 a meaning each

// At first the settings hold a mere folder, or the file of another control program.
std::string DataFileOf(const TControlProgram& target, const S& settings)
{
    const auto name = (settings.*target.data).str();
    if (UpperCaseGerman(ExtractFilePart(name, 'E')) == target.extension) return name;
    return RunFileDialog(name.empty() ? GetParam(OutputFolderBlock).str() : ExtractFileFolder(name), target.extension, 0, SaveAs);
}

bool WriteData(std::string_view file, const std::string& data, int format)
{
    if (format == HpglData) return ExportHpglWithoutQuestions(file, data);
    if (format == DxfData) return ExportDxfWithSavedOptions(file, data);
    if (format == EpsData) return ExportEpsWithSavedOptions(file, data);
    if (!LimitFeeds(file)) return false;
    WriteDinIsoProgram(file, data, FileBaseName(data), NcStoredFile, format);
    return ErrorCode == 0;
}

void Start(const TControlProgram& target, std::string_view program, std::string_view data)
{
    const bool runs = target.program == &S::WinPcNcProgram && FileThere(ExtractFileFolder(program) + "winpcnc.fil");
    if (runs) return;
    TArguments arguments{SystemPath(program)};
    if (target.argument == DataNameAlone) arguments.push_back(TextToUtf8(FileBaseName(data) + ExtractFilePart(data, 'E')));
    else if (target.argument != NoArgument) arguments.push_back(SystemPath(data));
    if (target.argument == DataFileAndRestore) arguments.push_back("/RESTORE");
    RunProgram(arguments, false);
}

const TControlProgram* FindProgram(const S& settings)
{
    const int type = settings.ControlProgramType;
    if (type == WinPcNcWithEps.type && !FileThere(settings.GieTecProgram) && FileThere(settings.WinPcNcProgram)) return &WinPcNcWithEps;
    for (const auto& program : Programs)
        if (program.type == type) return &program;
    return nullptr;
}

void ExportInStoredFormat(std::string_view file)
{
    RunFormat(StoredExportFormat(), file);
    Delay(600);
}

}  // namespace

bool ControlProgramNotSet() { return ReadDinIsoSettings().ControlProgramType == 0; }

void ExportToControlProgram(std::string_view file)
{
    auto settings = ReadDinIsoSettings();
    const auto* target = FindProgram(settings);
    if (!target) return ExportInStoredFormat(file);

    const auto program = target->program ? (settings.*target->program).str() : "";
    const bool programThere = !target->program || FileThere(program);
    const auto data = programThere ? DataFileOf(*target, settings) : "";
    if (data.empty()) {
        ErrorCode = ErrorAborted;             // the user knows
        if (!programThere) InfoBox(GetProgramText(3117));
        return;
    }
    settings.StoredOutputFile = settings.*target->data = data;
    if (target->format >= 0) settings.StoredDialect = int16_t(target->format);
    StoreDinIsoSettings(settings);
    if (!WriteData(file, data, target->format)) return;
    TellOutputFile(data);
    NoteExportWentOut();
    if (target->program) Start(*target, program, data);
}
