#include "tools/operation_list.h"

#include <doctest/doctest.h>

#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "support/limits.h"

namespace {

const TVectorArray Square{{KindContour, 0, 0, 0}, {KindPoint, 5, 0, 0}, {KindPoint, 5, 5, 0}, {KindPoint, 0, 0, 0}};

std::string DataOf(size_t size) { return std::string(size, 'x'); }

}  // namespace

TEST_CASE("a path leads back to the operation that made it")
{
    CHECK(RecordCamOperation(OperationContourMilling, Square, DataOf(119), {}) == 0);
    const int second = RecordCamOperation(OperationDepthPasses, Square, DataOf(23), {});
    CHECK(second == 168);

    auto records = Square;
    const size_t start = StartPathHeader(records, 0, {}, 50);
    CHECK(FindPathOperation(records, start) == NoOperation);
    LinkPathToOperation(records, start, second);
    CHECK(float(records[start + 5].y) == 268);
    CHECK(FindPathOperation(records, start) == second);
    CHECK(FindPathOperation(Square, 0) == NoOperation);

    const auto operation = ReadCamOperation(second);
    CHECK(operation.Kind == OperationDepthPasses);
    CHECK(operation.QueueFile == "CAMEdQDat002.TMP");
    CHECK(operation.Data == DataOf(23));
    CHECK(ReadVectorFile(operation.QueueFile).size() == Square.size());
}

TEST_CASE("an operation whose input was deleted is gone, and its file's name isn't used for another")
{
    const int first = RecordCamOperation(OperationContourMilling, Square, DataOf(119), {});
    DeleteFileIfThere("CAMEdQDat001.TMP");
    CHECK(ReadCamOperation(first).Kind == OperationNone);
    CHECK(ReadCamOperation(RecordCamOperation(OperationContourMilling, Square, DataOf(119), {})).QueueFile == "CAMEdQDat002.TMP");
    CHECK(ReadCamOperation(first).Kind == OperationNone);
    for (const int position : {-1, 7, 100000}) CHECK(ReadCamOperation(position).Kind == OperationNone);

    ResetCamOperations();
    CHECK(FindEntries("CAMEdQDat*.TMP").empty());
    CHECK(FileByteSize("CAMEdDB.TMP") == 0);
}

TEST_CASE("without room for it an operation isn't recorded, and milling goes on")
{
    const TFullDisk full(20);
    CHECK(RecordCamOperation(OperationContourMilling, Square, DataOf(119), {}) == NoOperation);
    CHECK(ErrorCode == 0);
    CHECK_FALSE(FileThere("CAMEdQDat001.TMP"));
}
