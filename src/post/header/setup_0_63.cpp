// Set-up blocks of dialects 0 to 63, and of 78 and 113, which begin like 2 and 25.
#include "post/header/header.h"

namespace {

constexpr auto Setups = ByDialect<TDialectBlocks>({
    {{0}, "<start line> | <first tool><tool><M> | <spindle> M3 | G0 X<start> | G0 Z<lift>"},
    {{1}, "<raw>%<program> G71 *\r\n | G30 G17 X<lowest> | G31 G90 X<highest> | <first tool><tool> G17 <spindle><M><coolant due> | "
          "G00 G40 G90 X<start> | G00 Z<lift>"},
    {{2, 78}, "G90 | <ErgaenzKopf.PGM> | G52 | <first tool><tool> | <spindle><coolant due> | G0 X<start> | G0 Z<lift> | "
              "<feed 0.85>G1 Z<offset><feed><at offset>"},
    {{3}, "<line>% | <first tool><tool> <spindle><coolant due> | G0 X<start> | G0 Z<lift>"},
    {{4}, "G90 | R X<start> | <first tool>R Z10. | M05 | G49 R | <tool> M06 | G48 R | M03<spindle> R Z<lift>"},
    {{5}, "G98 X<plate lowest> I<plate max X> J<plate max Y> K<blank top> | G54 | <first tool><tool><M> | <spindle> M3 | <tool dwell> | "
          "<coolant due>G0 G40 G90 X<first move>"},
    {{6}, "<line>%12345*% | <first tool>G64 G17 G90<spindle> M3 <tool> | <tool><M> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{7}, "<line>;<program> | G90 G17 | <first tool><tool><M> | <cycle call> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{8, 10}, "<line>%1 | G0 G90 X<start> Z<lift> | G0 Z<lift>"},
    {{9}, "FASTVEL <rapid speed> | FASTABS X<start> | FASTABS Z<lift>"},
    {{11}, "<line>%PM | <line>N9001 | G90 | <first tool>G18 <tool><M> | G40 <spindle> M3<coolant due> | G0 X<start -X Z>"},
    {{12}, "G0 | (UOT,1,X0,Y0,Z-240) | G17 | M05 S0 | G79 Z0 | <first tool><tool><M> | h<n> | M3 <spindle><coolant due> | <coolant> | G0 G90"},
    {{13}, "<first tool><tool> G17 <spindle><M><coolant due> | G0 X<start> | G0 Z<lift>"},
    {{14}, "<first tool><tool> L31 | M3 <spindle> | M41<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{15, 17}, "<first tool><tool> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{16}, "<first tool><tool><M> | <spindle><coolant due> | G0 X<start> | G0 Z<lift> | <coolant>"},
    {{18}, "<line>%<program>,MX, | <first tool>G90 | G94 | G54 | G17 | G0 X<start> | G0 Z<lift> | <tool> | <M> | G43 | <spindle> M3<coolant due>"},
    {{19}, "<line>%1 | G0 G90 X<start> Z<lift> | <first tool><M> <tool> | M100 <tool> | <spindle><coolant due>"},
    {{20}, ":P2011=<rolled radius> | <first tool><label><tool><M> | G17 | G60 X0 | G40 | G90 | <spindle> M03 | <ramp dwell> | "
           "G0 X<start> | G0 Z<lift><coolant due> | <coolant> | <cylinder>"},
    {{21}, "<first tool><tool><M> | G0 X<start> | G0 Z<lift><coolant due> | <spindle> M3"},
    {{22}, "BEGIN PGM <program> MM | BLK FORM0.1 Z X<lowest> | BLK FORM0.2 X<highest> | <first tool><tool> <spindle> | L R F<M><coolant due> | "
           "L X<start> R FMAX M | L Z<lift> R FMAX M"},
    {{23}, "<first tool>G90 | G01 G42<coolant due>"},
    {{24}, "<first tool>G90 G40 G49 G17 | <M> <tool> | G0 G43 H<n> Z<lift><coolant due> | <spindle> M3 | G0 X<start>"},
    {{25, 113}, "<first speed>G17 | G90 | G75 | <unless first drill head><first tool><tool or name> | "
                "<unless first drill head>G97 <spindle><coolant due> | G00 X<start>"},
    {{26}, "<first tool>G90 G80 G40 G00 G21 | <tool><M> | G43 H<n> | <spindle> M3 | G0 X<start> | G0 Z<lift><coolant due>"},
    {{27}, "<first tool>G90 G54 G40 G17 | <M> <tool> | G0 G43 H<n> Z<lift> | G0 X<start><coolant due> | <spindle> M3"},
    {{28}, "<first tool>G17 G40 G80 G90 G94 G98 | <tool><M> | G0 X<start><coolant due> | <spindle> M3"},
    {{29}, "<first tool>G90 G00 X<start><coolant due>"},
    {{30}, "<first tool>G00 X<first move> | G00 Z<lift><coolant due>"},
    {{31}, "<first tool>!1 SBC 0 0 | $1 | VEL X10000 Y10000 Z2000 | <if zero in variables>SCZ XVV30 YVV31 ZVV32 | "
           "<unless zero in variables>SCZ X0.00 Y0.00 ZVV32 | MOV X<start> | MOV Z<-lift> | <spindle><coolant due>"},
    {{32}, "<first tool>G40 G80 G90 G97 G98 | G28 U0 W0 | M201 | <tool> | <spindle> M203 | "
           "<if lathe>G50 W0. H0. U-<diameter> | <if lathe>G0 X<lift> | <if lathe>G0 Z<StartX> C<turned StartY><at start> | "
           "<unless lathe>G50 H0. | <unless lathe>G0 C0. | <unless lathe>G12.1 | <unless lathe>G0 Z<lift> | "
           "<unless lathe>G0 X<start> | <coolant due>M211"},
    {{33}, "G98 X<lowest> I<max X> J<max Y> K<blank top> | <first tool><tool><M> | <spindle> M3<coolant due> | G00 Z<lift> | "
           "G00 G40 G90 X<start>"},
    {{34}, "G98 X<lowest> I<max X> J<max Y> K<blank top> | <first tool><tool><M> | <spindle> M3<coolant due> | G00 Z<lift> | "
           "G00 G40 G80 G90 G54 X<start> M10"},
    {{35}, "<first tool><tool><M> | <spindle><coolant due>"},
    {{36}, "<first tool>L_KOPF | G00 Z<lift> | G54 | G00 G40 G90 X<start> | <tool><M> | <spindle> M3<coolant due>"},
    {{37}, "<first tool>G98 X<plate lowest> I<plate width> J<plate height> K<depth> | <work offset> | G0 G17 G90 Z<lift> | <tool><M> | "
           "<spindle> M3<coolant due> | G0 X<start>"},
    {{38}, "<first tool number><line>% | G92 X<start> | (G41 D01 S1) | M22M23"},
    {{39}, ":P2011=0 | <first tool><label><tool><M> | G17 | G60 X0 | G40 | G90 | <spindle> M03 | <ramp dwell> | "
           "G0 X<start> | G0 Z<lift><B0><coolant due> | <coolant> | M114"},
    {{40}, "<first tool><tool use> | <tool><M> | <spindle> M3<coolant due> | <tool variables> | "
           "IF (( $Dia_Diff_d1 != 0 ) or ($rad_Diff_l1 != 0 )) |   Xcall $laenge | ENDIF | SH | G0 X<start>"},
    {{41}, "<line>%12345*% | <first tool>G64 G17 G90 <spindle> M3 <tool> | <tool><M> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{42}, "<first tool>G17 G21 G90 G40 G80 G98 | G00 G91 G30Z0 | G30X0Y0 | M01 | <tool><M> | G90 G54 | "
           "G00 X<start> <spindle> M03 | G43 H<0n> Z<lift><coolant due>"},
    {{43}, "<first tool>G90 G80 G40 G17 | <tool><M> | M3 <spindle> | H<n> Z<lift> | E1 G0 X<start><coolant due>"},
    {{44}, "<first tool number>;--------- Deklarationsteil --------- | EXT BAS (BAS_COMMAND :IN,REAL :IN ) | DECL AXIS HOME | <line> | "
           ";---------- Initialisierung --------- | BAS (#INITMOV,0 ) | ;Initialisierung von Geschwindigkeiten, | "
           ";Beschleunigungen, $BASE, $TOOL, etc. | HOME={AXIS: A1 0,A2 -90,A3 90,A4 0,A5 0,A6 0} | <line> | "
           ";------------- Hauptteil ------------ | PTP HOME  ; SAK-Fahrt, Homeposition | <line> | PTP {X <StartX> Y <StartY> Z <lift>}<at start>"},
    {{45}, "<first tool>G17 | G90 | G75 | <spindle> | G00 <tool> | G00 X<start>"},
    {{46}, "<first tool><tool> <spindle> M3<coolant due> | G0 G40 G90 X<start>"},
    {{47}, "BEGIN PGM <program> MM | BLK FORM 0.1 Z X<lowest> | BLK FORM 0.2 X<highest> | <first tool>TOOL DEF <n> L0 R0 | <tool> <spindle> | "
           "L R F<M><coolant due> | L X<start> R FMAX M | L Z<lift> R FMAX M03"},
    {{48}, "G74 | <first tool>M06 <tool> | M25 <spindle> | M10 O6.1 | M10 O2.1<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{49}, "G0 G76 Z0 M5 M70 | G22 V1 | G54 | G60 X0 Y0 Z0 | <first tool><tool> | <M> | <spindle> M3<coolant due> | G0 X<start> | G0 Z<lift>"},
    {{50}, "<first tool><tool><M> | <spindle> M3<coolant due> | <if start point>G0 X<first move>"},
    {{51}, "<first tool>G55 G00 Z<lift> | <if start point>G00 X<start> | <unless start point>G0 X<start> | <tool><M> | <spindle> M3<coolant due>"},
    {{52}, "O1 | <first tool>G00 Z<lift> | <if start point>G00 X<start> | <unless start point>G0 X<start> | <tool><M> | "
           "<spindle> M3<coolant due> | <coolant>"},
    {{53}, "G17 | G51 | G54 | <first tool><tool><M> | G40 <spindle> M3<coolant due> | G0 X<start>"},
    {{54}, "BEGIN PGM <program> MM | BLK FORM0.1 Z X<lowest> | BLK FORM0.2 X<highest> | <first tool><tool> <spindle><coolant due> | "
           "L X<start> R FMAX M | L Z<lift> R FMAX M03"},
    {{55}, ":P2011=<rolled radius> | P2091=<min X> | P2092=<max X> | P2093=<min Y> | P2094=<max Y> | P2095=<min Z> | P2096=<blank top> | "
           "<first tool><tool><M> | G17 | G60 X0 | G40 | G90 | <spindle> M03 | G0 X<start> | G0 Z<lift><coolant due> | <coolant> | "
           "<unless panels><cylinder>"},
    {{56}, "<first tool>G17 | G90 | <tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start> | G0 Z<lift>"},
    {{57}, "<first tool>G54 | G17 | G90 | <tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start> | G0 Z<lift>"},
    {{58}, "<line>%12345*% | <first tool>G64 G17 G90  | <tool><M> | <spindle> M3<coolant due> | <coolant> | G0 X<start>"},
    {{59}, ":P2011=<rolled radius> | <first tool><tool><M> | G17 | G60 X0 | G40 | G90 | G0<spindle> M3 | <ramp dwell> | G0 X<start> | "
           "G0 Z<lift><coolant due> | <coolant> | M10 | <cylinder>"},
    {{60}, "O0200 | <first tool>G17 G40 G80 G90 G94 G98<coolant due> | <spindle> M3"},
    {{61}, "G17 G40 G49 G80 G90 | <first tool><tool> | <M> | <spindle> M3<coolant due> | "
           "G0 G58 G43 X<start> Z<lift> H<n> <next tool> <coolant>"},
    {{62}, "<first tool>G90 | G94 | G17 | G0 G53 Z0 | G0 X0 Y0<at X0 Y0> | M5 | <tool> | <M> | <spindle> M3<coolant due>"},
    {{63}, "G55 | G92 X0 Y0 Z<zero Z> | <first tool><tool><M> | <spindle> M3 | M62<coolant due> | G0 X<start>"},
    {Others, {}},
});

}  // namespace

TNcPattern Setup0To63(int dialect) { return Setups[dialect].blocks; }
