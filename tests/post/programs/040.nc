//Voxa - CAD/CAM für Fräs-/Graviermaschinen
//Ver.: 8.204.7 231215 BC:1
//Export "Röders RMS6 Gravur"  14.03.24  10:22:05 h 
//T3 FrS=1 FWi=0 SnR=1 FEt=1.5  Fräser 2
//T3 FrS=1 FWi=0 SnR=1 FEt=0.8  Fräser 2
//T5 FrS=0 FWi=59 SnR=1.5 FEt=4  Bohrer 3
if $nutze1==1
N1 TT=3
S18000 M3
//
$Tooldia=2
$Tooltip=0
$Toolangle=0
$Tooldia2=2
$ZTIEFE=1.5
IF (( $Dia_Diff_d1 != 0 ) or ($rad_Diff_l1 != 0 ))
 Xcall $laenge
ENDIF
SH
G0 X14 Y10
G0 Z10
G0 X14 Y10
G0 Z5
G1 Z-1.5 F400 M8
G1 X50 F1200
G3 I50.0000 J14.0000 X54 Y14
G1 Y34.25
G3 I50.0000 J34.2500 X50 Y38.25
G1 X14
G3 I14.0000 J34.2500 X10 Y34.25
G1 Y14
G3 I14.0000 J14.0000 X14 Y10
G0 Z10
G0 X20 Y20
G0 Z5
G1 Z-0.8 F400
G1 X40 F1200
G1 Y21.5
G1 X20
G1 Y23
G1 X40
G0 Z10
M9
Xcall $kontroll
EndIf
if $nutze2==1
N2 TT=5
S12000 M3
//
$Tooldia=0
$Tooltip=0
$Toolangle=59
$Tooldia2=3
$ZTIEFE=4
IF (( $Dia_Diff_d1 != 0 ) or ($rad_Diff_l1 != 0 ))
 Xcall $laenge
ENDIF
SH
G0 X12 Y12
G0 Z3
G1 Z-4 F250 M8
G0 Z10
G0 X52 Y12
G0 Z3
G1 Z-4
G0 Z10
G0 X52 Y36.125
G0 Z3
G1 Z-4
M9
G0 Z10
G0 Z10
G0 X52 Y36.125
G0 X0 Y0 Z10
Xcall $kontroll
EndIf
M30
