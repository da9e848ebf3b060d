// Controllers whose tool change is made of plain ISO blocks without tool lengths. A tool change word stops the
// spindle, so an M3 follows it wherever the head of the program started the spindle with one.
#include "post/tool_change/tool_change.h"

namespace {

constexpr auto Changes = ByDialect<TDialectBlocks>({
    {{0, 15, 94, 95, 96}, "G0 Z<safe> | <take><tool><M> | <spindle> M3 | G0<approach><coolant due>"},
    {{1}, "G00 Z<safe> | <take><tool> G17<spindle><M> | G00 G40 G90<approach><coolant due><feed due> | <if rotary Y>G00 Y<StartY>"},
    {{3, 13}, "G0 Z<safe> | <take><tool> <spindle> | G0<approach><coolant due>"},
    {{5}, "<take><G40> | G0 Z<safe> | <tool><M> | <spindle> M3 | <tool dwell> | G0<approach><coolant due>"},
    {{6}, "G0 Z<safe> | <take><tool><spindle><M> | G0<approach> M3<coolant due>"},
    {{8}, "<take>G0 Z<safe> | <tool><spindle> M3 | G0<approach><coolant due>"},
    {{10}, "<take>G0 Z<safe> | <unless first change><M> | <tool><spindle> M3<change done> | G0<approach><coolant due>"},
    {{11}, "G0 Y<safe> | <take><tool> <spindle><M> | <if M>M3 | G0<approach><coolant due>"},
    {{14}, "G0 Z<safe> | <take><tool> L31 | M3 <spindle> | G0<approach><coolant due>"},
    {{16, 17}, "<take>G0 Z<safe> | <tool> | <spindle> | G0<approach><coolant due> | <coolant>"},
    {{21}, "<take>G0 Z<safe> | <tool><M><coolant due> | <coolant> | <spindle> M3 | G0 Z<safe>"},
    {{23}, "<take>G0<approach>"},
    {{28, 89}, "G0 Z<safe> | <take><tool> <spindle><M> | <if M>M3 | G0 G90<approach><coolant due> | <if rotary Y>G0 Y<StartY>"},
    {{33, 34}, "<take>G00 Z<safe> | <tool><M><coolant due> | <coolant> | <spindle> | <if M>M3 | G00 Z<safe>"},
    {{35}, "<take>G0 Z<safe> | <tool><M><coolant due> | <coolant> | <spindle> | G0 Z<safe>"},
    {{36}, "<take>G00 Z<safe> | <tool><M> | <spindle> M3 | G00<approach><coolant due>"},
    {{37}, "M5 | G0 Z<safe> | <take><tool><M> | <spindle> M3 | G0<approach><coolant due><feed due>"},
    {{41}, "G0 Z<safe> | <take><tool> <spindle><M> | G0<approach> M3<coolant due>"},
    {{46}, "<take>G0 Z<safe> | <tool> <spindle> M3 | G0<approach><coolant due>"},
    {{49}, "G0 Z<safe> | <take><tool> | <M> | <spindle> M3 | G0<approach><coolant due>"},
    {{50}, "G0 Z<safe> | <take><tool> | <M> | <spindle> M3 | G0 Z<safe> | G0<XY> | G0<approach><coolant due>"},
    {{51}, "<take>G00 Z<safe> | S0 | <tool><M><coolant due> | <coolant> | <spindle> | <if M>M3 | G00 Z<safe>"},
    {{52}, "<take>G00 Z<safe> | <tool><M><coolant due> | <coolant> | <spindle> M3 | G00 Z<safe>"},
    {{53, 97}, "G0 Z<safe> | <take><tool> <spindle><M> | <if M>M3 | G0 Z<safe> | G0<XY> | G0<approach><coolant due>"},
    {{56}, "<take>G0 Z<safe> | M9 | <tool><M> | <spindle> M3 | G0<approach><coolant due> | <coolant><feed due>"},
    {{57}, "<take>G0 Z<safe> | <aux coolant off> | <tool><M> | <spindle> M3 | G0<approach><coolant due> | <coolant><feed due>"},
    {{58, 100}, "<take>G0 Z<safe> | <tool> <spindle><M> | G0<approach> M3<coolant due> | <coolant>"},
    {{60}, "G0 Z<safe> | <take><spindle><M> | <if M>M3 | G0 G90<approach><coolant due> | <coolant> | <if rotary Y>G0 Y<StartY>"},
    {{62}, "<take>G0 G53 Z0 | <if coolant on>M9 | G0 X0 Y0<at X0 Y0> | M5 | <tool> | <M> | <spindle> M3 | "
           "G0<approach><feed due><coolant due> | <coolant>"},
    {{63}, "<take>G0 Z<safe> | <if coolant on>M9 | <tool><M> | <spindle> M3 | G0 Z<safe> | G0<XY> | "
           "G0<approach><feed due><coolant due> | <coolant> | M62"},
    {{64}, "<take>G0 Z<safe> | <if coolant on>M9 | <tool> D1 | L06 | <spindle> M3 | G0 Z<safe> | G0<XY> | "
           "G0<approach><feed due><coolant due> | <coolant>"},
    {{67}, "<take>G0 Z<safe> | M5 | <tool><M> | <spindle> M3 | G0 Z<safe> | G0<XY> | G0<approach><feed due><coolant due> | <coolant>"},
    {{72}, "<take>M9 | G00 Z<safe> | S0 | <tool> | <M><coolant due> | <coolant> | <spindle> M3 | G00<approach>"},
    {{76}, "<if coolant on>M9 | G0 Z<safe> | <take><tool><M> | <spindle> | G0<approach><coolant due> | <if coolant on><coolant>"},
    {{79}, "G0 Z<safe> | <take>G67 P3 | <tool> <spindle> | G68 P3 | G0<approach><coolant due>"},
    {{80}, "G0 Z<-safe> | <take>M22 | <tool> | M12 | G0<approach><coolant due>"},
    {{83}, "<if coolant on>M9 | G0 Z<safe> | M20 | <take tool><tool> | <M> | D1 | M46 M21 | <take speed>M3 <spindle> | "
           "G0<approach><coolant due> | <if coolant on><coolant>"},
    {{84}, "G53 Z100. M5 | <take tool><tool><M> | <take speed><spindle> M3 | G90 G0 Z<safe> | G0 X<start> | G0<XY> | G0<approach>"},
    {{88}, "<take>G0 Z<safe> | M9 | <tool><M> | <spindle> M3 | M13 | G0 Z<safe> | <if rotary wanted>G0 X0 Y0 | G0<XY> | "
           "G0<approach><coolant due> | <coolant><feed due>"},
    {{92}, "G0 Z<safe> | <if coolant on>M22 | M05 | G04 Q9 | <take><tool><M> | <spindle> M03 | G04 Q8 | "
           "G0<approach><coolant due> | <if coolant on><coolant>"},
    {{98}, "<if coolant on>M9 | G00 Z<safe> | <take tool><tool><M> | <take speed>G00 Z<safe> <spindle><coolant due> | <coolant> | "
           "G00<XY> | G00<approach><feed due>"},
    {{104}, "G0 Z<safe> | <take><spindle> M13<coolant due> | G0 Z<safe>"},
    {{107}, "<take><tool> <spindle><M> | G0<approach> M3<coolant due> | <coolant>"},
    {{110}, "G0 Z<safe> | <take><tool> <spindle><M> | G0 Z<safe> | <if rotary>G0 X0 Y0 | G0<XY> | "
            "G0<approach> M3<coolant due>"},
    {{111}, "<take><tool><M> | <spindle> M3<coolant due> | <coolant> | G0<approach><feed due>"},
    {{112}, "G0 Z<safe> | <if spindle starts>M23 | <take><tool><M> | <if spindle turns><spindle> M3 | <unless spindle turns><spindle> | "
            "G0<approach><coolant due>"},
    {{115}, "<take>G0 Z<safe> | <tool> <spindle><M> | G0 Z<safe> | G0<XY> | G0<approach> M3<coolant due> | <coolant>"},
    {{117}, "<take><tool> <spindle><M> | G0<XY> | G0<approach> M3<coolant due> | <coolant>"},
    {{121, 122}, "<take>G0 Z<safe> | <tool><M> | G0 Z<safe> | G0<XY> | G0<approach><coolant due> | "
                 "<coolant>"},                 // M3 lets glue flow, or lights the torch
    {{124, 127}, "G0 Z<safe> | <take><if coolant on>M63\r\nM62\r\nM65 | <tool> <spindle><M> | <if coolant on>M53\r\nM52\r\nM55 | "
                 "G0 Z<safe> | <if rotary>G0 X0 Y0 | G0<XY> | G0<approach> M3<coolant due>"},
    {{125}, "G0 Z<safe> | <if coolant on>M9 | M05 | <take><tool> <spindle><M> | G0 Z<safe> | G0<XY> | G0<approach> M3<coolant due> | <coolant>"},
    {Others, {}},
});

}  // namespace

TNcPattern PlainIsoToolChange(int dialect) { return Changes[dialect].blocks; }
