// Drawings from other people's disks and mails: changed at random, for a second or as long as VOXA_FUZZ_SECONDS says.
// Whatever the file holds, the program goes on with a drawing that it can show, save and open
// again.
#include <map>

#include "documents/drawing_file.h"
#include "documents/path_records.h"
#include "documents/projects.h"
#include "documents/vector_import.h"
#include "platform/lzh.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "support/mutations.h"
#include "text/text_objects.h"
#include "tools/operation_list.h"
#include "ui/main_window.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

// The user would be asked about a font that is missing.
std::string WithFontOf(const std::string& whole, std::string bytes)
{
    constexpr size_t count = offsetof(TTextStoreHeader, lineCount), font = sizeof(TTextStoreHeader) + offsetof(TTextLineRecord, font);
    if (bytes.size() < font + sizeof(TTextLineRecord)) return bytes;
    if (bytes[count + 1] >= 0 && bytes[count + 1] < 16) bytes[count] &= 1, bytes[count + 1] = 0;
    return bytes.replace(font, sizeof(TTextLineRecord::font), whole, font, sizeof(TTextLineRecord::font));
}

void Read(const std::string& file)
{
    PushKey(' ');                                          // nobody waits to read the notices
    const auto extension = ExtractFilePart(file, 'E');
    if (extension == ".PRO") LoadProjectFile(file);
    else if (extension == ".SLD") ReadSldFile(file, Below(2));
    else ImportVectorFileToLayers(file, Below(2));
    CHECK(HighestLayer < LayerCount);
    CHECK(PlateExtents.max.x - PlateExtents.min.x > 0);
    RedrawInMode(ModeDrawing);
    if (const auto layers = ReadAllLayers()) PathsOfDrawing(*layers);
    CHECK(WriteSldFile("Again.SLD"));
    CHECK(ReadSldFile("Again.SLD", false));
    ClearKeyBuffer();
}

// A drawing with all that files can hold.
struct TManyFiles : TEmptyDrawing {
    const TBoxesAnswered boxes;
    std::map<std::string, std::string> files;
    TManyFiles()
    {
        CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
        CreateEmptyFile("EIGENSCH.TMP");
        ForceFolders(ProjectFolder());
        TVectorArray path;
        const size_t start = StartPathHeader(path, 1, InitToolRecord(2), 1);
        for (const auto& r : {Start(0, 0, -1), P(5, 5), P(9, 9, -10001), Line(8, 8, -3), TVectorRecord{KindArc, 5, 0, 3}, TVectorRecord{KindLayer, 4}, P(7, 7)})
            path.push_back(r);
        FinishPathHeader(path, start);
        LinkPathToOperation(path, start, RecordCamOperation(OperationMadeOnce, path, "settings", path, 1));
        LinkPathToOperation(path, start, RecordCamOperation(OperationDepthPasses, path, "passes", path));
        WriteVectorFile("Layer0.TMP", path);
        WriteVectorFile("RAHMEN.TMP", path);
        ConnectDrawingTexts();
        ResetTextStore();
        auto line = DefaultTextLine();
        line.text = "Text";
        WriteTextLine(1, line);
        WriteSldFile("Seed.SLD");
        WriteVectorFile("Seed.LG1", path);
        CopyVectorFile("Seed.LG1", "Seed.H2R", CopyAnew);
        CopyVectorFile("Seed.LG1", ProjectFolder() + "Seed.PLI", CopyAnew);
        WriteProjectFile("Seed.PRO");
        for (const char* name : {"Seed.SLD", "Seed.LG1", "Seed.H2R", "Seed.PRO"}) files[name] = ReadWholeFile(name);
        files["Seed.PLI"] = files["Seed.H2R"];
    }
    ~TManyFiles() { DrawingTexts = {}; }
};

}  // namespace

TEST_CASE_FIXTURE(TManyFiles, "files changed at random neither crash the program nor break the drawing")
{
    ForRandomSeeds([&] {
        for (const auto& [name, whole] : files) {
            CAPTURE(name);
            WriteWholeFile(name, name == "Seed.SLD" ? WithFontOf(whole, Mutated(whole)) : Mutated(whole));
            Read(name);
        }
    });
}
