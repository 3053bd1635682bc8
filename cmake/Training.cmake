# The release build knows which code is hot. Before it is configured for the first time, a build of its own plays a siege and
# takes notes. Delete siege.profdata in the build folder, and configure again, for new ones.
#
# A battle's work is the engine's, and that of the units, effects and rules on it. These take part; windows and scenarios are
# compiled as for development, and only once.
get_target_property(hot Client SOURCES)
get_target_property(game ClientGame SOURCES)
list(APPEND hot ${game})
list(FILTER hot INCLUDE REGEX "/src/(Base|Engine|Game|Presentation|Features)/")

if(ZELK_TRAINING)    # this is that other build
    set_property(SOURCE ${hot} APPEND PROPERTY COMPILE_OPTIONS -O2 -fprofile-generate)
    target_link_options(Client PRIVATE -fprofile-generate)
    return()
endif()

set(notes ${CMAKE_BINARY_DIR}/siege.profdata)
if(NOT EXISTS ${notes})
    find_program(LLVM_PROFDATA llvm-profdata-19 REQUIRED)
    function(run)
        # CMake empties these two while it configures; the compile cache tells empty from unset.
        execute_process(COMMAND ${CMAKE_COMMAND} -E env --unset=LC_ALL --unset=LC_MESSAGES ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
    endfunction()
    set(training ${CMAKE_BINARY_DIR}-training)    # as deep as the others, so that they share what is compiled
    run(${CMAKE_COMMAND} --preset dev -S ${CMAKE_SOURCE_DIR} -B ${training} -DZELK_TRAINING=ON
        -DCMAKE_SHARED_LINKER_FLAGS=${CMAKE_SHARED_LINKER_FLAGS} -DCMAKE_RUNTIME_OUTPUT_DIRECTORY=${training}/bin)
    run(LLVM_PROFILE_FILE=/dev/null ${CMAKE_COMMAND} --build ${training} --target bench)
    run(LLVM_PROFILE_FILE=${training}/siege.profraw ${training}/bin/bench "--benchmark_filter=Siege/|Village/")
    run(${LLVM_PROFDATA} merge -o ${notes} ${training}/siege.profraw)
endif()
set_property(SOURCE ${hot} APPEND PROPERTY OBJECT_DEPENDS ${notes})
set_property(SOURCE ${hot} APPEND PROPERTY COMPILE_OPTIONS -O2 -fprofile-use=${notes} -flto=thin
                                                           -Wno-backend-plugin)    # what has changed since goes without notes
set_property(SOURCE ${CMAKE_SOURCE_DIR}/src/Base/Program.cpp APPEND PROPERTY COMPILE_DEFINITIONS NDEBUG)
