// What is sent to a machine: the records of a file of tool paths, read once, with a tool for each path that the user
// may still change. Depths count into the work from its surface.
#pragma once
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"

constexpr int FirstProfileNumber = 9000;      // tool numbers from here on mark a line to be probed
enum TProjectedPathKind : uint8_t { PathOnProfile = 32, PathOnGrid = 33 };        // TToolRecord::PathKind

struct TJobPathEntry {
    int First = 0, End = 0;                   // its records behind the header; End is no longer one of them
    int Number = 0;                           // in the header: the tool, and in its hundreds a profile
    int Contours = 0;
    float Depth = 0;                          // the greatest
};

struct TOutputStart {
    int Path = 0, Record = 0, Pass = 0;       // from 0; a record before the path means its beginning
    int Column = 1, Row = 1;                  // of an array
    bool OnlyThisPath = false;
};

struct TOutputJob {
    TVectorArray Records;
    std::vector<TJobPathEntry> Paths;
    std::vector<TToolRecord> Tools;           // one for each path; Weg is the length of one pass
    TExtents3D Extents, HeaderExtents;        // in the plane: of the points, and with the boxes of the headers
    float SurfaceTop = 0;                     // below 0: a probed surface rises so far above the zero point
    float Sinking = 0;                        // all of it is cut so much deeper; the moves above the work stay there
    TOutputStart SavedStart;                  // what the start window chose last
};

TOutputJob BuildOutputJob(TVectorArray records);              // without paths when there is nothing that can be sent
std::optional<TOutputJob> LoadOutputJob(std::string_view file);       // asks for a tool when it has none; nothing: the user was told
bool EditJobTools(TOutputJob& job, int title, int& path, int page = 0);       // and chooses one of the paths; a TToolPage

struct TDepthPass {
    float Depth = 0;                          // deeper points are cut off there
    float Factor = 1;                         // of the path's greatest depth, for its flat points
};
std::vector<TDepthPass> DepthPassesOf(const TOutputJob& job, int path);           // at least one
float DepthInPass(const TVectorRecord& record, float flatDepth, const TDepthPass& pass);

// --- walking a path ---
bool IsMoveRecord(const TVectorRecord& record);
bool IsCutRecord(const TVectorRecord& record);
std::span<const TVectorRecord> RecordsOfPath(const TOutputJob& job, int path);
int FirstRecordOf(const TOutputJob& job, const TOutputStart& start);
int CountContours(std::span<const TVectorRecord> records);

struct TCutMeter {
    float FlatDepth = 0;                      // of points without a depth of their own
    double Length = 0;
    std::optional<TVectorRecord> At = {};
};
void AddToMeter(TCutMeter& meter, const TVectorRecord& record);
double CutLength(std::span<const TVectorRecord> records, float flatDepth);        // plunges included
