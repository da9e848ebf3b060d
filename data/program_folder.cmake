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

program_file(Voxa.TX0     pack_texts messages messages.txt)
program_file(Voxa.TXT     pack_texts menus    menus.txt)
program_file(Voxa7_DE.TXT pack_texts menus    menus.txt)
program_file(Voxa7_EN.TXT pack_texts menus    menus-en.txt)
program_file(Voxa_DE.TX0  pack_texts messages messages.txt)
program_file(Voxa_EN.TX0  pack_texts messages messages-en.txt)

get_property(files GLOBAL PROPERTY program_files)
add_custom_target(program_folder ALL DEPENDS ${files})
