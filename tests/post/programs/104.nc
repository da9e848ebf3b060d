(Voxa - CAD/CAM für Fräs-/Graviermaschinen)
(Ver.: 8.204.7 231215 BC:1)
(Export "Cosign"  14.03.24  10:22:05 h )
(T3 FrS=1 FWi=0 SnR=1 FEt=1.5  Fräser 2)
(T3 FrS=1 FWi=0 SnR=1 FEt=0.8  Fräser 2)
(T5 FrS=0 FWi=59 SnR=1.5 FEt=4  Bohrer 3)
G0 Z10.
G0 X14. Y10.
S18000 M13
G0 Z5.
G1 Z-1.5 F400
G1 X50. F1200
G3 X54. Y14. I0. J4.
G1 Y34.25
G3 X50. Y38.25 I-4. J0.
G1 X14.
G3 X10. Y34.25 I0. J-4.
G1 Y14.
G3 X14. Y10. I4. J0.
G0 Z5.
G0 X20. Y20.
G1 Z-0.8 F400
G1 X40. F1200
G1 Y21.5
G1 X20.
G1 Y23.
G1 X40.
G0 Z10.
S12000 M13
G0 X12. Y12.
G1 Z-4. F250
G0 Z3.
G0 X52.
G1 Z-4.
G0 Z3.
G0 Y36.125
G1 Z-4.
G0 Z10.
G0 X0. Y0.
M30
