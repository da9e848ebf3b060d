// What belongs to a single element of the drawing: how its relief is computed, or how its hole is drilled. The z of
// an element's start holds its object number; the text file EIGENSCH.TMP has a line for each number, which begins with
// six letters for its kind. Every function opens and closes the file itself; what fails has changed nothing.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"
#include "store/file_changes.h"
#include "store/layer_files.h"

constexpr int HighestObjectNumber = 31999, NoObject = -1;
int ObjectNumberOfZ(float z);                  // NoObject when it holds none
float ObjectNumberInZ(float z, int number);    // z as it is when the number is 0 or less
// Numbers for new objects; fewer than wanted when all are in use. Those of deleted elements come back when it gets tight.
std::vector<int> FreeObjectNumbers(int wanted);
int NextObjectNumber();                        // NoObject when all are in use
std::string ObjectNumberText(int number);      // "000012"

std::string ReadObjectProperties(int number);  // the line, empty when it has none
using TObjectLines = std::map<int, std::string>;
TObjectLines ReadAllObjectProperties();         // for whoever asks for many
bool WriteObjectProperties(int number, std::string_view line);
struct TObjectProperties { int number = 0; std::string line; };
bool WriteObjectProperties(const std::vector<TObjectProperties>& objects); // many at once: the file is written once
std::vector<TFileContent> FilesWithProperties(const std::vector<TObjectProperties>& objects);      // to replace with other files; none: it can't be read

enum TObjectKind : int {
    ObjectNone = 0, ObjectDrilling = -999, ObjectSpiralDrilling, ObjectCountersink, ObjectPocket,
    ObjectSlope, ObjectMirrorSurface, ObjectBorderPlane, ObjectLine, ObjectLineBalance, ObjectReliefInsert, ObjectEllipse, ObjectGradient,
    ObjectCylinderInContour, ObjectLineGradient, ObjectMirrorSection, ObjectGrid, ObjectLineEngraving, ObjectMirrorApex, ObjectWall,
    ObjectSurface, ObjectSand, ObjectOrnamentPoint, ObjectCharacterProjection, ObjectScaleAndSmooth, ObjectContourGradient,
    ObjectLayerInsert, ObjectSurface3D, ObjectPolyradius, ObjectDirectionSurface, ObjectPolylineBalance, ObjectCord, ObjectBallSurface,
    ObjectLine3D, ObjectChain, ObjectPatternInContour, ObjectWeave, ObjectSpiral, ObjectHammerEffect, ObjectWeaveAlongLine,
    ObjectPatternAlongLine, ObjectGuideCurves, ObjectSculpting, ObjectRotationBand,
};
struct TPropertyKind { TObjectKind kind; std::string_view code; };
const TPropertyKind* FindPropertyKind(int kind);
int KindOfPropertyLine(std::string_view line);         // a TObjectKind

// --- a property line: code, blank, values with blanks between ---
std::string PropertyLine(std::string_view code, std::string_view values);  // at most 255 characters
std::string_view PropertyValues(std::string_view line, std::string_view code);     // empty when it is of another kind
// These take what they read from the front of the values. What is missing or can't be read is the default.
float ParseNumber(std::string_view& values, float missing = 0);
int ParseSmallInt(std::string_view& values);
std::string_view ParseToken(std::string_view& values);
std::string QuoteText(std::string_view text);

// --- what a relief object added to the relief, in a file of its own ---
std::string ReliefObjectBackupName(int number);
void KeepReliefObjectBackup(int number);       // takes over ROSICH.TMR; without it the object is computed anew

// --- elements on their way: numbers count for one drawing alone ---
// Whoever copies elements or takes them elsewhere keeps this section beside them: the lines of their numbers, as in the file.
std::string PropertiesOfElements(std::span<const TVectorRecord> elements);

// The numbers that they get here. Holes and pockets of one size share theirs, each relief object has its own: one that
// another element has, or that stands for something else, becomes a new one. The lines are written. Nothing, or
// false: they can't be. The user was told so, and the elements don't come either.
using TNumberChanges = std::map<int, int>;
std::optional<std::vector<TNumberChanges>> MergeObjectProperties(std::string_view section, size_t copies = 1);
TNumberChanges NumbersOfSection(std::string_view section);                 // of a drawing that takes the place of the old one
bool RenumberElements(std::span<TVectorRecord> elements, const TNumberChanges& changes);   // false: some came without a line, and are plain elements now
bool AdoptElements(TVectorArray& elements, std::string_view section);      // both at once, before they go into the drawing

bool HaveOneProperty(std::span<const TVectorRecord> elements);              // mark or line; none is one, too

// Vector files have no place for the lines. Elements that come from one, or go there, become plain, and the user is told.
void DropObjects(TVectorArray& elements);
void TellDroppedObjects();

// --- elements that are moved, turned, scaled or mirrored ---
// The values of relief objects hold places and directions, too: these go along. Some kinds can't follow every way.
struct TMovedProperties {
    std::string line;
    std::string leftBehind = {};              // its kind's title, when it gives other heights there
};
extern TMovedProperties (*MovedPropertiesProc)(std::string_view line, std::span<const TVectorRecord> element, const TPlaneMap& map);   // reliefobjects/ sets it

// As TransformRecords, one change after the other. The lines of the objects among the records change with them.
std::set<std::string> MoveElements(std::span<const TPointTransform> way, TVectorArray& records, TObjectLines& lines);      // who is left behind
std::vector<TObjectProperties> ChangedProperties(const TObjectLines& before, const TObjectLines& now);
void TransformElements(const TPointTransform& change, TVectorArray& records);      // the same, and stores the lines
void TellObjectsLeftBehind();                  // by all that was transformed since the last call
std::string TextOfObjectsLeftBehind(const std::set<std::string>& titles);
