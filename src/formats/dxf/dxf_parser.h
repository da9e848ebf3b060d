// The text of a DXF file, sorted into its header, tables, blocks and entities. What they mean is the next step's business.
// Everything points into the text, which must outlive it.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "formats/pen.h"

enum TDxfCode {
    DxfType = 0, DxfText = 1, DxfName = 2, DxfCodePageName = 3, DxfLineType = 6, DxfStyle = 7, DxfLayer = 8, DxfVariable = 9,
    DxfX = 10, DxfY = 20, DxfZ = 30,          // of the first point; 11, 21, 31 of the second, and so forth
    DxfElevation = 38, DxfThickness = 39,
    DxfSize = 40,                             // a radius, a text's height, a pattern's length
    DxfScaleX = 41, DxfScaleY = 42, DxfBulge = 42, DxfDash = 49,
    DxfAngle = 50, DxfSecondAngle = 51,       // degrees; the second one ends an arc or slants a text
    DxfVerticesFollow = 66, DxfPaperSpace = 67, DxfFlags = 70, DxfHorizontalAlignment = 72, DxfVerticalAlignment = 73,
    DxfColumns = 70, DxfRows = 71, DxfColumnsApart = 44, DxfRowsApart = 45,      // of an insert
    DxfNormalX = 210, DxfNormalY = 220, DxfNormalZ = 230,  // of the plane in which an entity lies
};
constexpr std::string_view DxfToolPathsMark = "999\r\nTOOL PATHS\r\n";       // this program's comment behind the end, where no other reads

struct TDxfGroup { int code; std::string_view value; };

struct TDxfItem {                             // an entity or an entry of a table: a group 0 and all up to the next one
    std::string_view type;
    std::vector<TDxfGroup> groups = {};
    std::vector<TDxfItem> vertices = {};      // of a POLYLINE
    int line = 0;

    bool has(int code) const;
    std::string_view text(int code) const;
    std::string key(int code) const;          // names ignore case
    double number(int code, double otherwise = 0) const;      // NaN for what is no number, so that no point is made up
    int whole(int code) const;
    TPlanePoint point(int index = 0) const { return {number(DxfX + index), number(DxfY + index)}; }
};

struct TDxfLayer { int number; std::string_view name; std::string lineType; };
struct TDxfBlock { TPlanePoint base; std::vector<TDxfItem> entities; };

struct TDxfDrawing {
    int version = 0;                          // 1009 for AC1009; 0 when the file doesn't say
    std::string codePage;
    double lineTypeScale = 1;
    bool layersAreTools = false;              // they bear the numbers of their tools, from 1
    int unit = 0;                             // 1 inches, 4 millimetres; 0 when the file doesn't say
    std::map<std::string, TDxfLayer> layers;                  // numbered in the order of their table
    std::map<std::string, std::vector<double>> lineTypes;     // dashes, gaps as negative lengths, dots as 0
    std::vector<std::string> styles;
    std::map<std::string, TDxfBlock> blocks;
    int badLine = 0;                          // where a group code should stand and doesn't; nothing is read beyond it
    int cutOffLine = 0;                       // where the text ends among the entities; the last of them is lost
};

// The drawing's own entities aren't kept: each is handed over when it is whole. Tables and blocks stand before them.
void ParseDxf(std::string_view text, TDxfDrawing& drawing, const std::function<void(const TDxfItem& entity)>& take);
int DxfVersion(std::string_view text);        // from its first lines alone
