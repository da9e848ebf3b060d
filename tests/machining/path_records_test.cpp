#include "machining/radius_correction.h"
#include "machining/workshop.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

TEST_CASE_FIXTURE(TMachinist, "every command that makes a path from drawn lines records them, with the row of the tool list")
{
    constexpr int row = 3, ofLayer = 0;
    const TToolRecord mill = EndMill, cone{.FEt = 5, .FWi = 30, .SnR = 5, .WSt = 7};
    const struct { int command; const char* steps; TToolRecord tool; } cases[] = {
        {700, "f1", mill}, {702, "f1", mill}, {710, "f1", mill}, {709, "#1 f1", mill}, {713, "f1", mill}, {714, "#1 f1", cone},
        {797, "f1", mill}, {798, "f1", mill}, {801, "#10 f1", mill}, {857, "#1 f1", mill}, {862, "#1 f1", mill},
    };
    const auto box = Rectangle(20, 20, 50, 40);
    milling.ToolNumber = milling.BevelTool = row;
    cutOut.Tool = row;
    auto table = GetParam(LayerCorrectionBlock);
    table[0].TargetLayer = Target;
    PutParam(LayerCorrectionBlock, table);
    for (const auto& c : cases) {
        CAPTURE(c.command);
        StoreToolRecord(row, c.tool);
        Draw(box);
        run(c.command, c.steps);
        const auto paths = Paths();
        REQUIRE(!CollectPathTools(paths).empty());
        for (const auto& path : CollectPathTools(paths)) {
            const auto operation = ReadCamOperation(FindPathOperation(paths, size_t(path.Record)));
            CHECK(Text(ReadVectorFile(operation.QueueFile)) == Text(box));
            CHECK(OriginOf(operation).toolRow == (c.command == 702 ? ofLayer : row));
            CHECK(float(OriginOf(operation).tool.FEt) == float(c.tool.FEt));
            CHECK(CanRunAgain(operation) == (c.command == 797));
        }
    }
}
