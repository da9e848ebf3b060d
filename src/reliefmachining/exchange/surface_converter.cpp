#include "reliefmachining/exchange/surface_converter.h"

#include "formats/imported.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "ui/main_caption.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int TextChoose = 1706;

void ConvertAndImport(std::string_view converter, std::string_view extension)
{
    const auto surfaces = AskImportFileName(extension);
    if (!surfaces.empty() && RunProgram({SystemPath(converter), SystemPath(surfaces)}, true)) ImportStlAsRelief();
}

void ChooseConverter()
{
    TFileDialogRequest request{.title = GetProgramText(TextChoose)};
    if (const auto program = ChooseFile(request)) PutParam(ConverterBlock, TText<255>(*program));
}

}  // namespace

void ImportThroughConverter()
{
    const auto converter = GetParam(ConverterBlock).str(), import = GetProgramText(2375);
    const int state = converter.empty() ? MenuUnavailable : 1;
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = "Mastercam " + import, .PictureName = "MasterCamBild", .PictureWidth = 247,
                          .PictureHeight = 44};
    menu.Entries = {{import + " IGES", "IMPORT", state}, {import + " VDA", "IMPORT", state}, {import + " " + GetProgramText(383), "MasterCamIcon", state},
                    {converter.empty() ? GetProgramText(TextChoose) : converter, "MasterCamIcon"}};
    for (int hint = 2376; hint <= 2380; hint++) menu.HintLines.push_back(GetProgramText(hint));
    switch (ShowPopupMenu(menu)) {
    case 1: ConvertAndImport(converter, ".IGS"); break;
    case 2: ConvertAndImport(converter, ".VDA"); break;
    case 3: RunProgram({SystemPath(converter)}, true); break;
    case 4: ChooseConverter(); break;
    }
    UpdateMainCaption();
}
