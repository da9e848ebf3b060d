// Controllers whose tool change follows their machine: fixed positions, lathes, cylinders, robots.
#include "post/tool_change/tool_change.h"

namespace {

constexpr auto Changes = ByDialect<TDialectBlocks>({
    {{2, 78}, "G0 Z<safe> | <take><tool> | <spindle> | G0 Z<safe> | <if rotary>G0 X<TargetX> Y<StartY> | G0<XY> | "
              "<feed 0.85>G1<approach><feed><coolant due>"},
    {{4}, "<take>R Z10. | M05 | G49 R | <tool> M06 | G48 R | M03<spindle> R<approach><coolant due>"},
    {{7}, "G0 Z<safe> | <take><tool><M> | <cycle call> | <spindle> M3 | G0 Z<safe> | <if rotary>G0 Y<StartY> | G0<XY> | "
          "G0<approach><coolant due>"},
    {{77, 120}, "<if coolant on>M9 | G0 Z<safe> | <take><tool><M> | <tool measurement> | <spindle> M3 | G0 Z<safe> | <if rotary>G0 Y<StartY> | "
                "G0<XY> | G0<approach><coolant due>"},
    {{9}, "<unless at safe height>FASTABS Z<safe><at safe height> | <take><tool> | <spindle> | FASTABS Z<safe> | FASTABS<XY> | "
          "FASTABS Z<TargetZ> | <coolant due><feed due>"},
    {{106}, "<COOLANT OFF> | <unless at safe height>FASTABS Z<safe><at safe height> | <take><tool> | <spindle> | FASTABS Z<safe> | FASTABS<XY> | "
            "FASTABS Z<TargetZ> | <COOLANT ON><coolant due><feed due>"},
    {{20}, "<take>G0 Z<safe> | M05 | M09 | <label><tool><M> | <spindle> M03 | <ramp dwell> | G0 Z<safe> | <if rotary wanted>G0 X0 Y0 | <cylinder> | "
           "G0<XY> | G0<approach><coolant due> | <coolant><feed due>"},
    {{39}, "<take><unless at safe height>G0 Z<safe> | M05 | M09 | <label><tool><M> | M114 | <spindle> M03 | <ramp dwell> | "
           "G0 Z<safe> | G0 X<start> | G0<approach again><B0> | <coolant due><coolant><feed due>"},
    {{108}, "<take><unless at safe height>G0 Z<safe> | M05 | <if coolant on>M09 | <tool><M> | <if angles>G114 K=P781 B0 L2 | "
            "<spindle> M3 | G0 Z<safe> | G0 X<start> | G0<approach again><B0> | "
            "<coolant due><coolant><feed due>"},
    {{109}, "<take><unless at safe height>G0 Z<safe> | M05 | <if coolant on>M09 | <tool><M> | "
            "<spindle> M3 | G0 Z<safe> | G0 X<start> | G0<approach again><B0> | "
            "<coolant due><coolant><feed due>"},
    {{55}, "<take>G0 Z<safe> | M05 | M09 | <tool><M> | <spindle> M03 | G0 Z<safe> | <if rotary wanted>G0 X0 Y0 | <unless panels><cylinder> | "
           "G0<XY> | G0<approach><coolant due> | <coolant><feed due>"},
    {{59}, "<take>G0 Z<safe> | G115 | M05 | M09 | M11 | <tool><M> | G0<spindle> M3 | <ramp dwell> | G0 Z<safe> | "
           "<if rotary wanted>G0 X0 Y0<at X0 Y0> | <cylinder> | G0<XY> | G0<approach><coolant due> | <coolant> | M10<feed due>"},
    {{66}, "<take>G0 Z<safe> | <tool><M> | G0<spindle> M3 | <ramp dwell> | G0 Z<safe> | <if rotary wanted>G0 X0 Y0<at X0 Y0> | "
           "G0<XY> | G0<approach><coolant due> | <coolant><feed due>"},
    {{91}, "<take>G0 Z<safe> | G0 X<EndX> Y<EndY> | G115 | M05 | M09 | M11 | <tool><M> | G17 | G60 X0 | G40 | G90 | "
           "G0<spindle> M3<coolant due> | <coolant> | <ramp dwell> | G0 Z<safe> | G0 X<start> | M10 | "
           "<if rotary wanted>G0 X0 Y0 | <cylinder> | G0<XY> | G0<approach><feed due>"},
    {{25, 113}, "<take speed><if drill head><if retracting>G00 Z<-safe> | <unless drill head><take tool>G00 Z<-safe> | <M22> | "
                "<unless drill head><tool or name> | <unless drill head>G97 <spindle><coolant due> | <unless drill head><coolant> | "
                "G00 Z<-safe> | G00<XY at safe height> | <if approaching>G00<approach>"},
    {{81}, "<take><G40> | G00 Z<-safe> | <M22> | <tool or name> | G97 <spindle><coolant due> | <coolant> | G00 Z<-safe> | G00<XY at safe height> | "
           "G00<approach>"},
    {{82}, "<take>G00 Z<safe> | <spindle><coolant due> | <coolant> | G0<approach>"},
    {{29, 30}, "G00<approach><take tool>"},
    {{31}, "<HCI> | MOV<approach><take tool>"},
    {{38}, "M21M24 | G0<approach>"},
    {{44}, "<take tool><if approaching>PTP {<approach>}"},
    {{45}, "<take>G00 Z<-safe> | G00 <tool> | <spindle> | G00 Z<-safe>"},
    {{32}, "<if lathe>G0 X<safe> | <unless lathe>G0 Z<safe> | <take>M212 | <if lathe>G50 W0. H0. U0. | <if lathe>G0 C0. | <unless lathe>G13.1 | "
           "G28 U0. | G28 W0. | <tool> <spindle> M203 | "
           "<if lathe>G50 W0. H0. U-<diameter> | <if lathe>G0 C0. | <if lathe>G0 X<safe> | "
           "<unless lathe>G0 Z<safe> | <unless lathe>G50 H0. | <unless lathe>G0 C0. | <unless lathe>G12.1 | M211<at C0><coolant due>"},
    {{40}, "G0 Z<safe> | <if coolant on>M9 | Xcall $kontroll | EndIf | <take><tool use> | <tool><M> | <spindle> M3 | <tool variables> | "
           "IF (( $Dia_Diff_d1 != 0 ) or ($rad_Diff_l1 != 0 )) |   Xcall $laenge | ENDIF | SH | G0<XY> | G0<approach><coolant due>"},
    {{48}, "<take>M10 O6.0 | M10 O2.0 | G0 Z<safe> | M06 <tool> | M25 <spindle> | M10 O6.1 | M10 O2.1 | G0<approach><coolant due>"},
    {{74}, "G0 X<safe> | <take>DIAMON | TRANS | TRAFOOF | SETMS() | G54 | G0 G95 X300 D0 | G0 Z150 D0 | G19 <tool> D1 M7 | SPOS[1]=0 | "
           "TRACYL(<plain diameter>) | G54 | TRANS X<plain radius> | DIAMOF | G0 G40 G90 G94 Z0 Y0 <spindle> M2=3<coolant due> | <coolant> | "
           "G0<approach again>"},
    {{75}, "G0 Z<safe> | <take>TRAFOOF | TRANS | DIAMON | SETMS() | G54 | G0 G95 X300 D0 | G0 Z150 D0 | G17 <tool> D1 M7 | SPOS[1]=0 | "
           "DIAMOF | TRANSMIT | G54 | G0 G40 G90 G94 Z<safe> <spindle> M2=3<coolant due> | <coolant> | "
           "G0<XY> | G0<approach>"},
    {{102}, "<unless first change>G01 X<safe diameter> F12000 | <unless first change>M61 | <unless first change>M9 | "
            "<unless first change>G107 C0 | <unless first change>G01 X250 T00 F12000 | <unless first change>G01 Z150 | "
            "<unless first change>M25 | <change done><take><tool> | G98 | <spindle> M23 <coolant> | M60 | G107 C<radius> | "
            "G01<approach again> F12000<feed due>"},
    {{103}, "<unless first change>G01 Z<safe> F12000 | <unless first change>G113 | <unless first change>M61 | <unless first change>M9 | "
            "<unless first change>G01 X250 T00 F12000 | <unless first change>G01 Z150 | <unless first change>M25 | "
            "<change done><take><tool> | G98 | <spindle> M23 <coolant> | M60 | G112 | G01<approach again> F12000<feed due>"},
    {{101}, "<take><M15> | G0<approach>"},
    {{87}, "<take speed>G00 Z<safe><radius register> | <if coolant on>M9 | <take tool><tool><M> | <spindle><coolant due> | <coolant> | "
           "G00<approach><feed due>"},
    {Others, {}},
});

}  // namespace

TNcPattern MachineSpecificToolChange(int dialect) { return Changes[dialect].blocks; }
