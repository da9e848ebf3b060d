DEF TEST ( )

(Voxa - CAD/CAM für Fräs-/Graviermaschinen)
(Ver.: 8.204.7 231215 BC:1)
(Export "KUKA Roboter"  14.03.24  10:22:05 h )

;--------- Deklarationsteil ---------
EXT BAS (BAS_COMMAND :IN,REAL :IN )
DECL AXIS HOME

;---------- Initialisierung ---------
BAS (#INITMOV,0 )
;Initialisierung von Geschwindigkeiten,
;Beschleunigungen, $BASE, $TOOL, etc.
HOME={AXIS: A1 0,A2 -90,A3 90,A4 0,A5 0,A6 0}

;------------- Hauptteil ------------
PTP HOME  ; SAK-Fahrt, Homeposition

PTP {X 14 Y 10 Z 10}
PTP {Z 5}
LIN {Z -1.5 }
LIN {X 50}
CIRC {X 52.828, Y 11.172},{X 54, Y 14}
LIN {Y 34.25}
CIRC {X 52.828, Y 37.078},{X 50, Y 38.25}
LIN {X 14}
CIRC {X 11.172, Y 37.078},{X 10, Y 34.25}
LIN {Y 14}
CIRC {X 11.172, Y 11.172},{X 14, Y 10}
PTP {Z 5}
PTP {X 20, Y 20}
LIN {Z -0.8}
LIN {X 40}
LIN {Y 21.5}
LIN {X 20}
LIN {Y 23}
LIN {X 40}
PTP {Z 10}
PTP {X 12, Y 12}
PTP {Z 3}
LIN {Z -4 }
PTP {Z 3}
PTP {X 52}
LIN {Z -4}
PTP {Z 3}
PTP {Y 36.125}
LIN {Z -4}
PTP {Z 10}
PTP {X 0, Y 0}

PTP HOME
END
