// Set-up blocks of the Heidenhain, Siemens and Eckelmann dialects from 64 on.
#include "post/header/header.h"

namespace {

constexpr auto Setups = ByDialect<TDialectBlocks>({
    {{64}, "<first tool>TRANS Z<zero Z> | <tool> D1 | L06 | <spindle> M3<coolant due> | G0 X<first move>"},
    {{68}, "CYCL DEF 32.0 TOLERANZ | CYCL DEF 32.1 T0.1 | <first tool><tool> <spindle> | M3<coolant due> | L X<start> FMAX | L Z<lift> FMAX | "
           "<coolant>"},
    {{69}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool>TOOL DEF <n> L0 R0 | <tool> <spindle> | L<M><coolant due> | "
           "<coolant> | L X<start> F MAX | L Z<lift> F MAX M03"},
    {{70}, "<first tool>TOOL DEF <n> L0 R0 | L R0<M> | <tool> <spindle><coolant due> | <coolant> | L X<start> F5000 | L Z<lift> F5000 M03"},
    {{71}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool>TOOL DEF <n> L0 R0 | L R0<M> | <tool> <spindle><coolant due> | "
           "<coolant> | L X<start> F5000 | L Z<lift> F5000 M03"},
    {{72}, "<first tool><tool> | <M> | <spindle> M3 | G54 | TRANS Z1000 | G00 Z<lift><coolant due> | <coolant> | G00 G40 G90 X<start>"},
    {{73}, "BLK FORM 0.1 Z X<min X> Y<min Y> Z<5 below> | BLK FORM 0.2 X<max X> Y<max Y> Z<max Z> | <first tool><tool> <spindle> | "
           "<if M>L<M> | L Z<lift> F MAX M03 | L X<start> F MAX M13<coolant done>"},
    {{74}, "G0 X300 D0 | G0 Z150 D0 | <first tool>G19 <tool> D1 M7 | SPOS[1]=0 | TRACYL(<plain diameter>) | G54 | TRANS X<plain radius> | "
           "DIAMOF | G0 G40 G90 G94 Z0 Y0 <spindle> M2=3<coolant due> | <coolant> | G0 Z<start -Y>"},
    {{75}, "G0 X300 D0 | G0 Z150 D0 | <first tool>G17 <tool> D1 M7 | SPOS[1]=0 | DIAMOF | TRANSMIT | G54 | "
           "G0 G40 G90 G94 Z5 <spindle> M2=3<coolant due> | <coolant> | G0 X<start>"},
    {{83}, "<first tool>Z_HOCH | G501 | G90 G40 G17 | HSCCFG(1,0.030,3,0.30) | FFWON | SOFT | <tool> | <M> | D1 | M13 M46 M21 | M3 <spindle> | "
           "G0 Z<lift> | G0 X<start><coolant due> | <coolant>"},
    {{91}, ":P2011=<rolled radius> | <first tool><tool><M> | G17 | G60 X0 | G40 | G90 | G0<spindle> M3<coolant due> | <coolant> | <ramp dwell> | "
           "G0 X<start> | <if start point>G0 Z<lift> | <cylinder>"},
    {{93}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool>TOOL DEF <n> L0 R0 | <tool> <spindle> | L M06<coolant due> | "
           "<coolant> | L X<start> F MAX"},
    {{99}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | M126 | <first tool><tool> <spindle> | M3<coolant due> | <coolant> | "
           "L X<start> FMAX | L Z<lift> FMAX"},
    {{101}, "<first tool>G17 | G90 | M160 | G0 Z0 | S2T0 | G0 X0 Y-1 | G22 L9055 | S0T0 | (HIER NULLPUNKTE EINGEBEN) | G0 X<start> | "
            "G193 X0 Y0 S1 | S1T1 | G1 F=P711 E=P713<coolant due> | <coolant> | <M15>"},
    {{105}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool><tool> <spindle><coolant due> | <coolant> | M126 | "
            "L X<start> F MAX | L Z<lift> F MAX M03 | <L rotary 0>"},
    {{108}, "G150 Y8999 E63 Z1 | <first tool><tool><M> | G17 | G40 | <if angles>G114 K=P781 B0 L2 | <spindle> M03 | G60 X0 K1 E6 | "
            "G0 X<start> | <if angles>G0 Z<lift><B0> | <unless angles>G0 Z<lift> | <coolant due><coolant>"},
    {{109}, "G150 Y8999 E63 Z1 | <first tool><tool><M> | G17 | G40 | <spindle> M03 | G60 X0 K1 E6 | "
            "G0 X<start> | <if angles>G0 Z<lift><B0> | <unless angles>G0 Z<lift> | <coolant due><coolant>"},
    {{114}, "BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool><tool> <spindle><coolant due> | L M3 | <coolant> | "
            "L X<start> F MAX | L Z<lift> F MAX M03 | <L rotary 0>"},
    {Others, {}},
});

}  // namespace

TNcPattern ConversationalSetup(int dialect) { return Setups[dialect].blocks; }
