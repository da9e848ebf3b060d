// Controllers that read plain language: "L" blocks in place of "G0", and TOOL CALL.
#include "post/tool_change/tool_change.h"

namespace {

constexpr auto Changes = ByDialect<TDialectBlocks>({
    {{22}, "L Z<safe> R FMAX M | <take><tool> <spindle> | L R F<M> | L<approach> R FMAX M<coolant due><feed due> | "
           "<if rotary Y>L Y<StartY> R FMAX M"},
    {{47}, "L Z<safe> R FMAX M | <take>TOOL DEF <n> L0 R0 | <tool> <spindle> | L R F<M> | "
           "L<approach> R FMAX M03<coolant due><feed due> | <if rotary Y>L Y<StartY> R FMAX M"},
    {{54}, "L Z<safe> R FMAX M | <take><tool> <spindle> | L<approach> R FMAX M03<coolant due><feed due> | <if rotary Y>L Y<StartY> R FMAX M"},
    {{68}, "L Z<safe> FMAX | <take><tool> <spindle> | M3 | L Z<safe> FMAX | <if rotary Y>L Y<StartY> FMAX | L<XY> FMAX | "
           "L<approach> FMAX<coolant due> | <coolant><feed due>"},
    {{69}, "L Z<safe> F MAX | <take>TOOL DEF <n> L0 R0 | <tool> <spindle> | L<M> | L<approach> F MAX M03<coolant due> | "
           "<coolant><feed due> | <if rotary Y>L Y<StartY> F MAX"},
    {{70, 71}, "L Z<safe> F5000 M9 | <take>TOOL DEF <n> L0 R0 | L<M> | <tool> <spindle> | L<approach> F5000 M03<coolant due> | "
               "<coolant><feed due> | <if rotary Y>L Y<StartY> F5000"},
    {{73}, "L Z<safe> F MAX | <take><tool> <spindle> | <if M>L<M> | L Z<safe> F MAX | <if rotary Y>L Y<StartY> F MAX | L<XY> M13 | "
           "L<approach> F MAX M03<coolant done><feed due>"},
    {{93}, "<take>TOOL DEF <n> L0 R0 | <tool> <spindle> | L M06<coolant due> | <coolant><feed due>"},
    {{99}, "L Z<safe> FMAX | <take><tool> <spindle> | M3 | <coolant> | L Z<safe> FMAX | <if rotary>L<park rotary> FMAX | L<XY> FMAX | "
           "L<approach> FMAX<coolant due><feed due>"},
    {{105}, "L Z<safe> F MAX | <take>TOOL DEF <n> L0 R0 | <tool> <spindle> | L<approach> F MAX M03<coolant due> | "
            "<coolant><feed due> | <if rotary Y>L Y<StartY> F MAX"},
    {{114}, "L Z<safe> F MAX | <take>TOOL DEF <n> L0 R0 | <tool> <spindle> | L<approach> F MAX M3<coolant due> | "
            "<coolant><feed due> | <if rotary Y>L Y<StartY> F MAX"},
    {Others, {}},
});

}  // namespace

TNcPattern ConversationalToolChange(int dialect) { return Changes[dialect].blocks; }
