# The program folder: what the program finds beside itself, made of the files in data/ as people edit them.
# One line a file, sorted by its name there.

function(program_file name tool)               # made by "tool <arguments> <target>"; a changed source makes it anew
    list(TRANSFORM ARGN REPLACE "^.*\\.txt$" "${CMAKE_SOURCE_DIR}/data/\\0" OUTPUT_VARIABLE arguments)
    set(sources ${arguments})
    list(FILTER sources INCLUDE REGEX "^/")
    add_custom_command(OUTPUT ${ProgramFolder}/${name}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${ProgramFolder}
        COMMAND ${tool} ${arguments} ${ProgramFolder}/${name}
        DEPENDS ${tool} ${sources} VERBATIM)
    set_property(GLOBAL APPEND PROPERTY program_files ${ProgramFolder}/${name})
endfunction()

add_executable(pack_texts tools/pack_texts.cpp src/platform/text.cpp)
target_link_libraries(pack_texts PRIVATE settings)

# Vector fonts, made by the program's own import, and the manual with its icons. They are made anew when what makes
# them has changed, not whenever the tool is linked again.
add_executable(make_data tools/make_data.cpp tools/make_font.cpp tools/make_manual.cpp tools/make_sound.cpp tools/make_tools.cpp)
target_link_libraries(make_data PRIVATE program)
file(GLOB font_sources CONFIGURE_DEPENDS tools/make_font.cpp data/engraving_font.txt src/fonts/*.*
    src/fonts/editor/kerning.cpp src/fonts/import/truetype.cpp src/platform/outlines.cpp src/platform/text.*)
file(MAKE_DIRECTORY ${ProgramFolder})

function(made_file name sources)
    add_custom_command(OUTPUT ${ProgramFolder}/${name}
        COMMAND ${CMAKE_COMMAND} -E env LSAN_OPTIONS=detect_leaks=0 $<TARGET_FILE:make_data> ${ARGN} ${name}
        WORKING_DIRECTORY ${ProgramFolder} DEPENDS ${sources} VERBATIM)
    set_property(GLOBAL APPEND PROPERTY program_files ${ProgramFolder}/${name})
endfunction()
function(font_file name)
    made_file(${name} "${font_sources}" ${ARGN})
endfunction()
function(sound_file name notes)
    made_file(QMedia/${name} ${CMAKE_SOURCE_DIR}/tools/make_sound.cpp sound ${notes})
endfunction()
function(manual_page name chapters help title)
    file(GLOB pictures CONFIGURE_DEPENDS data/manual/*.png)
    set(sources ${CMAKE_SOURCE_DIR}/data/${chapters} ${CMAKE_SOURCE_DIR}/data/${help} ${ProgramFolder}/Icons.txt)
    made_file(${name} "${sources};${pictures};${CMAKE_SOURCE_DIR}/tools/make_manual.cpp" manual ${sources} ${title})
endfunction()

font_file(Bebas.HZE     installed "Bebas Neue" bold "Bebas Neue")
font_file(G1500010.HZE  strokes ${CMAKE_SOURCE_DIR}/data/engraving_font.txt "Einstrich / Single line")
font_file(Lato.HZE      installed "Lato" plain "Lato")
font_file(LatoB.HZE     installed "Lato" bold "Lato Bold")
font_file(Libertine.HZE installed "Linux Libertine O" plain "Libertine")

add_executable(show_icons EXCLUDE_FROM_ALL tools/show_icons.cpp)   # a sheet of them, to look at
target_link_libraries(show_icons PRIVATE program)

program_file(Icons.txt    ${CMAKE_COMMAND} -E copy icons.txt)
program_file(Q7HELP.TXT   pack_texts help     help.txt)
program_file(Q7HELPDE.TXT pack_texts help     help.txt)
program_file(Q7HELPEN.TXT pack_texts help     help-en.txt)
sound_file(EndeBYE.wav     "784 523")
sound_file(InfoFanfare.wav "523 659 784 1047")
sound_file(InfoSFT.wav     "880")
sound_file(StartAuf.wav    "523 784")
sound_file(Warnung.wav     "440 440")
made_file(StartWerkz.WZB "${CMAKE_SOURCE_DIR}/data/start_tools.txt;${CMAKE_SOURCE_DIR}/tools/make_tools.cpp" tools ${CMAKE_SOURCE_DIR}/data/start_tools.txt)
program_file(Tray.DXF     ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/data/manual/tray.dxf)
program_file(Voxa.TX0     pack_texts messages messages.txt)
program_file(Voxa.TXT     pack_texts menus    menus.txt)
program_file(Voxa7_DE.TXT pack_texts menus    menus.txt)
program_file(Voxa7_EN.TXT pack_texts menus    menus-en.txt)
foreach(letter S E M F 2 3 R)
    program_file(Voxa7__${letter}.TXT    pack_texts menus menus.txt    menu_variants.txt ${letter})
    program_file(Voxa7_EN_${letter}.TXT  pack_texts menus menus-en.txt menu_variants.txt ${letter})
endforeach()
program_file(Voxa_DE.TX0  pack_texts messages messages.txt)
program_file(Voxa_EN.TX0  pack_texts messages messages-en.txt)
manual_page(help/_VoxaKalmo_de.htm manual/de.txt help.txt    "Voxa - Anleitung")
manual_page(help/_VoxaKalmo_en.htm manual/en.txt help-en.txt "Voxa - Manual")

get_property(files GLOBAL PROPERTY program_files)
add_custom_target(program_folder ALL DEPENDS ${files})

# What a new version may replace in the user's folder; everything else there is the user's.
list(TRANSFORM files REPLACE "^${ProgramFolder}/" "")
list(JOIN files "\n" names)
file(WRITE ${CMAKE_BINARY_DIR}/program_files.txt "voxa\n${names}\n")
