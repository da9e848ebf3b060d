#include "post/writer.h"

#include "shell/services/not_built.h"

void ExportDinIso(std::string_view, int)
{
    NotBuilt("ExportDinIso");
}

void ExportDinIsoChosen(std::string_view)
{
    NotBuilt("ExportDinIsoChosen");
}

void ExportDinIsoLastDialect(std::string_view)
{
    NotBuilt("ExportDinIsoLastDialect");
}

void ExportDinIsoToStoredFile(std::string_view)
{
    NotBuilt("ExportDinIsoToStoredFile");
}

void WriteDinIsoProgram(std::string_view, std::string_view, std::string_view, TNcExportMode, int)
{
    NotBuilt("WriteDinIsoProgram");
}
