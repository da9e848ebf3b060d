// Set-up blocks of the dialects from 64 on that take G-code of the usual form.
#include "post/header/header.h"

namespace {

constexpr auto Setups = ByDialect<TDialectBlocks>({
    {{65}, "<first tool>G54 | G17 | G90 | G61.1 | <tool><M> | <spindle> M3 | G0 X0 Y0 | G43 Z3 H<n><coolant due> | <coolant> | "
           "G0 X<start> | G0 Z<lift>"},
    {{66}, "<first tool>G17 | G90 | <tool><M> | <spindle> M3 | <ramp dwell> | G0 X<start> | G0 Z<lift><coolant due> | <coolant>"},
    {{67}, "G17 | G52 | <first tool><tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start>"},
    {{76}, "<line>% | G55 | G0 X<start> | G0 Z<lift> | <first tool><tool><M> | G54 | G43 | <spindle><coolant due> | <if coolant on><coolant>"},
    {{77, 120}, "<line>;<program> | G90 G17 | <first tool><tool><M> | <tool measurement> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{79}, "G0 X<start> | <first tool><tool> G17 <spindle><M><coolant due> | G68 P3 | G0 X<start> | G0 Z<lift>"},
    {{80}, "M90 | G90 | G75 | G0 X<start -Y> | <first tool><tool> | G0 Z<-lift> | M12"},
    {{81}, "<first tool>G17 | G90 | G75 | G0 X<start> | <tool or name> | G97 <spindle><coolant due> | G0 X<start>"},
    {{82}, "G71 //in mm | <first tool><spindle><coolant due> | G0 X<start> | G0 Z<lift>"},
    {{84}, "<first tool>G15 H01 | G53 Z100. M5 | <tool><M> | G90 G0 X<start> Z<lift> | <spindle> M3"},
    {{85, 116}, "<first tool>G54 | G17 | G90 | <tool><M> | <spindle> M3 | G0 X<start> | G43 Z3 H<n><coolant due> | <coolant>"},
    {{86}, "<first tool>G17 | G40 G50 G80 G90 G91.1 | <tool><M> | <if G43>G43 H<n> <spindle> M3 | <unless G43><spindle> M3 | "
           "G0 X<start><coolant due> | <coolant>"},
    {{87}, "<first tool>G90 | <tool><M> | <spindle> | G00 X<start><coolant due> | <coolant>"},
    {{88}, "<first tool>G90 | G40 | G17 | G60 X0 | <tool><M> | <spindle> M3 | M13 | G0 X<start> | G0 Z<lift><coolant due> | <coolant>"},
    {{89}, "<first tool>G17 G40 G80 G90 G94 G98 | <tool><M> | G0 X<start><coolant due> | <spindle> M3"},
    {{90}, "<first tool>G90 G0 G17 G40 | G49 | <tool><M> | <spindle> M03 | G0 X<start> | G0 G43 Z<lift> H<n><coolant due> | <coolant>"},
    {{92}, "G17 | <first tool><tool><M> | <spindle> M03 | M8 | G04 Q8 | G0 X<start><coolant due> | <if coolant on><coolant>"},
    {{94, 95}, "G90 G17 | <first tool><tool><M> | <spindle> M03 | G0 X<start><coolant due>"},
    {{96}, "G90 G21 G17 | <first tool><tool><M> | <spindle> M03 | G0 X<start><coolant due>"},
    {{97}, "G17 | G52 | <first tool><tool><M> | G40 <spindle> M3<coolant due> | G0 X<start>"},
    {{98}, "<first tool>G90 | <tool><M> | G00 Z<lift> <spindle> | G00 X<start><coolant due> | <coolant>"},
    {{100}, "<line>%12345*% | <first tool>G64 G17 G90 | <tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start Y0>"},
    {{102, 103}, "G98 | G01 E550 F12000 | G54 | G18 | G01 X250 T00 | Z150"},
    {{104}, "<first tool>G0 Z<lift> | G0 X<start><coolant due> | <spindle> M13"},
    {{106}, "FASTVEL <rapid speed> | <COOLANT OFF> | FASTABS X<start> | FASTABS Z<lift>"},
    {{107}, "<line>%12345*% | <first tool>G64 G17 G90  | <tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start>"},
    {{110}, "<first tool>G90 G40 G17 | <tool><M> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{111}, "<first tool>G17 | G40 G50 G80 G90 G91.1 | <tool><M> | <spindle> M3 | G0 X<start><coolant due> | <coolant>"},
    {{112}, "<first tool>G90 G40 G17 | <tool><M> | <if spindle turns><spindle> M3 | <unless spindle turns><spindle> | "
            "<coolant due>G0 X<start> | G0 Z<lift>"},
    {{115}, "<line>% | <first tool>G21 G90 | G64 | <tool><M><coolant due> | <coolant> | <spindle> M3 | G0 X<start> | "
            "<unless start point>G0 Z<offset><at offset>"},
    {{117}, "<line>% | <first tool>G21 G90 | G64 | <tool><M><coolant due> | <coolant> | <spindle> M3 | G0 X<start>"},
    {{118}, "<first tool>G54 G17 G21 | G40 G43 G90 | <tool><M> | G43<coolant due> | <coolant> | <spindle> M03 | G94 | G0 X<start>"},
    {{119}, "<first tool>G90 G40 G49 G17 | <tool><M> | G0 G43 H<n> Z<lift><coolant due> | <spindle> M3 | G0 X<start>"},
    {{121, 122}, "<line>% | <first tool>G21 G90 | G64 | <tool><M> | G0 X<start> | <unless start point>G0 Z<offset><at offset>"},
    {{123}, "<first tool>G90 G40 G17 | <tool><M> | <spindle> M3 | G0 Z<lift> H<n> | G0 X<start>"},
    {{124, 127}, "<first tool>G90 G40 G17 G49 G64 G80 G99 | G0 G53 Z-1 | G54 | <tool><M> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{125}, "<first tool>G90 G40 G17 | <tool><M> | <spindle> M3 | G0 X<start> | <unless start point>G0 Z<offset><at offset>"},
    {{126}, "<first tool>G21 G80 G90 G94 G17 | <work offset> | M5 | <tool><M> | <spindle> M3<coolant due> | G43 H<n> | G0 X<start>"},
    {Others, {}},
});

}  // namespace

TNcPattern Setup64To127(int dialect) { return Setups[dialect].blocks; }
