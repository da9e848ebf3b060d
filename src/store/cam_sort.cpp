#include "store/cam_sort.h"

#include "shell/services/not_built.h"

int CamSortMarkerMode = 1;
int CamSortViewMode = 1;

std::vector<TCamSortEntry> ReadCamSortObjects(std::string_view)
{
    NotBuilt("ReadCamSortObjects");
    return {};
}
void ShowCamSortOrder() { NotBuilt("ShowCamSortOrder"); }
void ShowCamSortFile(std::string_view, bool) { NotBuilt("ShowCamSortFile"); }
