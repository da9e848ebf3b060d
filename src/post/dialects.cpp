#include "post/dialects.h"

#include "shell/services/not_built.h"

TDinIsoSettings ReadDinIsoSettings()
{
    NotBuilt("ReadDinIsoSettings");
    return {};
}

void StoreDinIsoSettings(const TDinIsoSettings&)
{
    NotBuilt("StoreDinIsoSettings");
}

void ResetDinIsoSettings()
{
    NotBuilt("ResetDinIsoSettings");
}

std::string DialectName(const TDinIsoSettings&, int)
{
    NotBuilt("DialectName");
    return {};
}

const TDinIsoDialectRecord&StoredDialectRecord(const TDinIsoSettings& settings)
{
    NotBuilt("StoredDialectRecord");
    return settings.DialectRecords[0];
}
