#include "post/program_end.h"

#include "post/moves.h"
#include "post/tool_change/tool_change.h"

namespace {

constexpr auto Stops = ByDialect<TDialectBlocks>({
    {{0, 13, 14, 15, 123}, "M9 | S0"},
    {{3}, "<if coolant on>M9 | S0"},
    {{4, 6, 7, 24, 33, 34, 36, 39, 40, 41, 43, 51, 52, 65, 72, 77, 83, 85, 86, 89, 98, 99, 108, 109, 110, 111, 119, 120}, "<if coolant on>M9"},
    {{5}, "<G40> | <if coolant on>M9"},
    {{8, 10, 18, 19, 125}, "M9 | M5"},
    {{9, 106}, "<COOLANT OFF>"},
    {{12}, "G0<G40> Z2 | <if coolant on>M37 | G79 Z0 | G0 M05 S0 | h0"},
    {{16}, "M5 | M9"},
    {{17}, "M9 | M5 | S0"},
    {{28}, "<retract> | <drop tool><tool><M> | <if coolant on>M9"},
    {{31}, "<HCI> | SEO 111"},
    {{37, 58, 59, 60, 61, 62, 63, 64, 66, 68, 100, 107, 126}, "<if coolant on>M9 | M5"},
    {{42}, "G00 G91 G30Z0 | <if coolant on>M09"},
    {{46, 67, 121, 122}, "M5"},
    {{48}, "M10 O6.0 | M10 O2.0"},
    {{57}, "<aux coolant off>"},
    {{76}, "G53"},
    {{79}, "S0 | G67 P3"},
    {{80}, "M22"},
    {{81}, "<G40>"},
    {{88}, "M9"},
    {{90}, "<if coolant on>M09"},
    {{92}, "<if coolant on>M22"},
    {{101}, "<M15> | <if coolant on>M71 | G1 E0 | G0 Z0"},
    {{116}, "<no more coolant><coolant>"},
    {{124, 127}, "<if coolant on>M63\r\nM62\r\nM65"},
    {Others},
});

constexpr auto Retracts = ByDialect<TDialectBlocks>({
    {{12, 93, 101}},                           // up already, or without a Z axis
    {{26}, "G0<up> M9 "},
    {{40}, "G0 Z<safe>"},
    {{55}, "<unless panel option><retract> | <if panel option>G0 Z<safe>"},
    {{62}, "G0 G53 Z0"},
    {{70, 71}, "L M9 | <retract>"},
    {{73}, "<retract> | L M09"},
    {{74, 75}, "G0<up> M27"},
    {{108}, "<unless turned><retract> | <if turned>G0<up><B0>"},
    {{118}, "G0 G40<up>"},
    {Others, "<retract>"},
});

constexpr auto StopsAbove = ByDialect<TDialectBlocks>({
    {{7, 27, 65, 77, 85, 86, 111, 116, 120}, "M5"},
    {{20}, "M05 | M09"},
    {{25, 113}, "<M48> | <M22>"},
    {{32}, "<if coolant on>M9 | M212"},
    {{39}, "G0<B0> | M05 | M09"},
    {{42}, "G30X0Y0 M05"},
    {{56}, "M9"},
    {{76, 115, 117}, "<if coolant on>M9 | M5"},
    {{81}, "<M22>"},
    {{83}, "M5 | Z_HOCH | M12 M47 M20 | G90 G40"},
    {{88}, "M12 | M101"},
    {{112}, "<unless spindle turns>M23"},
    {{118}, "S0 M05 M09"},
    {Others},
});

constexpr auto Parks = ByDialect<TDialectBlocks>({
    {{12, 30, 35, 50, 60, 61, 64, 85, 89, 92, 101, 102, 103, 108, 116, 124, 126, 127}},
    {{55, 62}, "<at safe height><park>"},
    {{100}, "G0 X<EndX> Y<EndY>"},
    {{115, 117, 121, 122}, "G28"},
    {Others, "<park>"},
});

constexpr auto LastWords = ByDialect<TDialectBlocks>({
    {{0}, "M30 | <end line>"},
    {{1}, "M30 | <raw>N9999 %<program> G71 *\r\n"},
    {{2, 78}, "<ErgaenzEnde.PGM> | M9 | M30"},
    {{3}, "<line>#"},
    {{4}, "M2"},
    {{5, 7, 8, 10, 15, 17, 19, 24, 27, 28, 33, 51, 57, 58, 65, 67, 72, 82, 83, 86, 100, 104, 107, 111, 115, 117, 119, 121, 122, 125}, "M30"},
    {{6, 41}, "M30 | <line>? | <line>0000 | <line>\x04"},
    {{9, 106}, "SPINDLE CW RPM0 TIME2000 | PROGEND"},
    {{11}, "M30 | <raw>\x04"},
    {{12}, "G79 Y0 | M30"},
    {{14}, "M02 | <line>!"},
    {{16}, "<line>%1"},
    {{18}, "G44 | M30"},
    {{20, 39, 109}, "M101 | M30"},
    {{22}, "L R F M30 | END PGM <program> MM | <raw>\x03\r\n | <raw>\x1A"},
    {{23, 25, 29, 80, 81, 113}, "M02"},
    {{26}, "G49 | M01 | M30"},
    {{31}, "WTT 111 | @"},
    {{32}, "<unless lathe>G13.1 | G50 H0. | G28 U0. | G28 W0. | M99"},
    {{34}, "M11 | M30"},
    {{36}, "L_ENDE | M30"},
    {{37, 77, 120}, "<if M99>M99 | <unless M99>M30"},
    {{38, 85, 94, 95, 110, 112, 116}, "M30 | <line>%"},
    {{40}, "Xcall $kontroll | EndIf | M30"},
    {{42}, "M01 | M30"},
    {{43}, "M98 P98 | M2"},
    {{44}, "<line> | PTP HOME | END"},
    {{45}, "M30 | M02"},
    {{46}, "M30 | <line>%%%%"},
    {{47}, "L R F M30 | END PGM <program> MM"},
    {{49}, "G0 G76 Z0 M5 M70 | G76 Y1100 | M30 | <raw>\x03\r\r\n | <line>R"},
    {{52}, "M30 |   "},
    {{53}, "G54 | T0 M66 | M30 | <raw>\x04"},
    {{54}, "L R F M30 M31 | END PGM <program> MM"},
    {{55}, "M05 | M09 | M101 | M30"},
    {{56}, "S0 M5 | M30"},
    {{59}, "<if rotary wanted>G115 | M05 | M11 | G0 Z<safe> | M101 | M99 | M30"},
    {{60, 118, 123}, "M30 | %"},
    {{61}, "G00 G28 G91 Z0 Y0 | M30 | %\x14"},
    {{62}, "M5 | M9 | M30"},
    {{63}, "M5 | M99"},
    {{64}, "M17"},
    {{66}, "M30 | M5 | M2"},
    {{68}, "TOOL CALL0 | CYCL DEF 32.0 TOLERANZ | CYCL DEF 32.1 | M30 | END PGM 9001 MM"},
    {{69, 70, 71, 73, 93}, "L M30 | END PGM <program> MM"},
    {{74}, "DIAMON | TRANS | TRAFOOF | SETMS() | G54 | G0 G95 X300 D0 | G0 Z150 D0 | M2=5 | M30"},
    {{75}, "TRAFOOF | TRANS | DIAMON | SETMS() | G54 | G0 G95 X300 D0 | G0 Z150 D0 | M2=5 | M30"},
    {{76}, "M2 | <line>"},
    {{79}, "M02 | <line>]"},
    {{84}, "M5 | M30 | <line>%"},
    {{87, 98}, "M30 | <line>? | <line>0000"},
    {{88}, "M05 | M30"},
    {{89}, "M99"},
    {{90}, "M05 | G91 G28 Z0. | G49 | M02 | <line>%"},
    {{91}, "G115 | M05 | M09 | M11 | M101 | M99 | M30"},
    {{92}, "M05 | G04 Q9 | M9 | M60 | M30"},
    {{96}, "M30 | <line>%1"},
    {{97}, "T0 M6 | G51 | M30 | <raw>\x04"},
    {{99}, "TOOL CALL0 | M30 | END PGM <program> MM"},
    {{101}, "S2T0 | H52 | G0 X=P1778 Y-1 | G22 L9059 | M161 | M30"},
    {{102}, "M61 | M9 | G107 C0 | G01 X250 T00 F12000 | G01 Z150 | M25 | G99 | M30 | <line>%"},
    {{103}, "G113 | M61 | M9 | G01 X250 T00 F12000 | G01 Z150 | M25 | M30 | <line>%"},
    {{105, 114}, "<L rotary 0> | L M30 | END PGM <program> MM"},
    {{108}, "<if angles>G114 | M101 | M30"},
    {{124}, "G0 G53 Z-1 | G0 G53 X1020 Y700 | M30"},
    {{126}, "G91 G28 Z0.0 | G49 | G28 X0.0 Y0.0 A0.0 | M30 | %"},
    {{127}, "G0 G53 Z-1 | G0 G53 X500 Y400 | M30"},
    {{13, 21, 30, 35, 48, 50}},
});

}  // namespace

void WriteProgramEnd(TNcBlockWriter& nc)
{
    nc.CurrentTool = nc.WantedTool;                      // no tool change any more
    WriteNcBlocks(nc, Stops[nc.Dialect].blocks);
    WriteNcBlocks(nc, Retracts[nc.Dialect].blocks);
    nc.RotaryActive = false;                             // the tool is out of the work, the last moves are plain ones
    WriteNcBlocks(nc, StopsAbove[nc.Dialect].blocks);
    if (nc.Settings.EndPositionX >= 0 || nc.Settings.EndPositionY >= 0) WriteNcBlocks(nc, Parks[nc.Dialect].blocks);
    WriteNcBlocks(nc, LastWords[nc.Dialect].blocks);
}

bool HasParkMove(int dialect) { return !Parks[dialect].blocks.text.empty(); }

std::string WordsUp(TNcBlockWriter& nc)
{
    nc.NumberNextBlock = true;                           // as with every rapid
    if (nc.Dialect == 100) nc.CurrentPos.z = NowhereZ;   // the lathe has moved its Z by the drawing's Y
    auto above = nc.CurrentPos;
    above.z = -nc.Settings.SafeHeight;
    return LinearMoveWords(nc, above);
}

void RetractAtEnd(TNcBlockWriter& nc)
{
    WriteToolChangeAndApproach(nc, WordsUp(nc));
}

void Park(TNcBlockWriter& nc)
{
    TVectorRecord park{KindEmpty, nc.Settings.EndPositionX, nc.Settings.EndPositionY, -nc.Settings.SafeHeight};
    WriteToolChangeAndApproach(nc, LinearMoveWords(nc, park));
}
