// Controllers whose tool change also takes a tool length, or goes to the new path in all three axes.
#include "post/tool_change/tool_change.h"

namespace {

constexpr auto Changes = ByDialect<TDialectBlocks>({
    {{12}, "G0<G40> Z<safe> | <if coolant on>M37 | M5 S0 | h0 | G79 Z0 | <take><tool><M> | h<n> | M3 <spindle><coolant due> | "
           "<coolant> | G0<approach>"},
    {{18}, "<take>G0 Z<safe> | <tool> | <M> | G43 | G0<approach> | <spindle> M3<coolant due>"},
    {{19}, "G0 Z<safe> | <M> <tool> | <take><M> <tool> | M101 <tool><compensated> | G56 | <spindle> | G0<approach><coolant due>"},
    {{24}, "<take>G0 Z<safe> M5 | <if coolant on>M9 | G49<M> <tool> | G43 H<n> Z<safe><coolant due> | <if coolant on><coolant> | "
           "<spindle> M3 | G0<XY> | G0<approach>"},
    {{26}, "<take>G0 Z<safe> G49 M9 | <tool><M> | G43H<n> | <spindle> M3<coolant due> | G0<approach> <coolant><feed due>"},
    {{27}, "<take>G0 Z<safe> M5 | <if coolant on>M9 | <if M00><M> | <if M00><tool> | <unless M00><M> <tool> | "
           "G43 H<n> Z<safe><coolant due> | <if coolant on><coolant> | <spindle> M3 | G0<XY> | G0<approach>"},
    {{42}, "<take>G00 G91 G30Z0 | <if coolant on>M09 | G30X0Y0 | G00 Z<safe> M05 | M01 | <tool><M> | G90 G54 | "
           "G43 H<0n> Z<safe><coolant due> | G00<XY> <spindle> M03 | <if coolant on><coolant> | G00<approach>"},
    {{43}, "<take>G0 Z<safe> | <if coolant on>M9 | <tool><M> | M3 <spindle> | H<n> Z<safe> | E1 G0<XY> | G0<approach><coolant due> | "
           "<if coolant on><coolant>"},
    {{61}, "<take>G0 Z<safe> | M9 | G00 G28 G91 Z0 | <unless fetched><tool> | <M> | G40 G49 G80 G90 | <spindle> M3<coolant due> | <coolant> | "
           "G00 G58 G43<approach> H<n> <next tool> <coolant><feed due>"},
    {{65}, "<take>G0 Z<safe> | <if coolant on>M9 | <tool><M> | <spindle> M3 | G43 Z<safe> H<n><coolant due> | G0 X0 Y0 | <coolant> | "
           "G0<XY> | G0<approach><feed due>"},
    {{85, 116}, "<take>G0 Z<safe> | <if coolant on>M9 | <tool><M> | <spindle> M3 | G43 Z<safe> H<n><coolant due> | G0<XY> | <coolant> | "
                "G0<approach><feed due>"},
    {{86}, "<take>G0 Z<safe> | <if coolant on>M5 M9 | <unless coolant on>M5 | <tool><M> | <if G43>G43 H<n> <spindle> M3 | "
           "<unless G43><spindle> M3 | <coolant due><coolant> | G0<approach><feed due>"},
    {{90}, "G0 Z<safe> | M05 | M09 | G91 G28 Z0. | G49 | <take><tool><M> | <spindle> M03 | G0 G43 G90 Z<safe> H<n> | "
           "<if rotary Y>G0 Y<StartY> | G0<XY> | G0<approach><coolant due>"},
    {{118}, "M05 M09 | <take>G0 Z<safe> | <tool><M> | G43 | <spindle> M03 | G0<approach> M3<coolant due> | <coolant>"},
    {{119}, "<take>G0 Z<safe> M5 | <if coolant on>M9 | G49 <tool><M> | G43 H<n> Z<safe><coolant due> | <if coolant on><coolant> | "
            "<spindle> M3 | G0<XY> | G0<approach>"},
    {{123}, "G0 Z<safe> | <take><tool><M> | <spindle> M3 | G43 H<n> | G0 Z<safe> | G0<approach><coolant due> | <coolant>"},
    {{126}, "G0 Z<safe> | <if coolant on>M9 | M5 | <take><tool><M> | <spindle> M3 | G43 H<n> | G0 Z<safe> | G0<XY> | "
            "G0<approach><feed due><coolant due> | <coolant>"},
    {Others, {}},
});

}  // namespace

TNcPattern ToolLengthToolChange(int dialect) { return Changes[dialect].blocks; }
