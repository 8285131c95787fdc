# What every target of the tree shares: flags, and how a folder becomes a library.

option(LORIMEL_TESTS "Build the tests" OFF)
option(LORIMEL_BENCH "Build the benchmarks" OFF)
option(LORIMEL_FUZZ "Build the fuzzers; needs clang" OFF)
option(LORIMEL_SANITIZE "Address and undefined-behaviour sanitizers" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
include(CheckPIESupported)
check_pie_supported(LANGUAGES CXX)
set(CMAKE_AUTOMOC ON)
set_property(GLOBAL PROPERTY AUTOGEN_TARGETS_FOLDER autogen)

add_library(lorimel_options INTERFACE)
target_compile_options(lorimel_options INTERFACE
  -Wall -Wextra -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough)
# GCC 12 sees memory that overlaps where an optimised build assigns a literal to a std::string.
target_compile_options(lorimel_options INTERFACE $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)
target_compile_definitions(lorimel_options INTERFACE
  QT_NO_KEYWORDS QT_NO_CAST_FROM_ASCII QT_NO_CAST_TO_ASCII)

if(LORIMEL_SANITIZE)
  target_compile_options(lorimel_options INTERFACE
    -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  target_link_options(lorimel_options INTERFACE -fsanitize=address,undefined)
endif()

if(LORIMEL_FUZZ)
  # Clang does not recognise the classes that TagLib's templates share with the library, and RapidJSON begins
  # its stacks by adding to a null pointer.
  target_compile_options(lorimel_options INTERFACE
    -fsanitize=fuzzer-no-link -fno-sanitize=vptr,pointer-overflow)
endif()

# lorimel_library(<folder> LINKS <folder or target>... [HEADERS_OF <target>...])
#
# Makes the static library of src/<folder> from the sources that lie directly in it. It finds the headers of its own
# storey, and of those that it links to.
# Libraries are linked by their folder; a folder that has no sources yet passes its own links on. HEADERS_OF gives
# the headers of a library that is opened at run time.
function(lorimel_library folder)
  cmake_parse_arguments(ARG "" "" "LINKS;HEADERS_OF" ${ARGN})
  get_filename_component(name ${folder} NAME)
  file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
  file(GLOB headers CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.h)
  if(sources)
    add_library(${name} STATIC ${sources} ${headers})
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_link_libraries(${name} ${scope} lorimel_options)
  cmake_path(GET folder PARENT_PATH storey)
  target_include_directories(${name} ${scope} ${PROJECT_SOURCE_DIR}/src/${storey})
  foreach(link IN LISTS ARG_LINKS)
    if(NOT link MATCHES "::" AND NOT TARGET ${link})
      message(FATAL_ERROR "src/${folder} links to ${link}, which is not below it")
    endif()
    target_link_libraries(${name} ${scope} ${link})
  endforeach()
  foreach(link IN LISTS ARG_HEADERS_OF)
    target_include_directories(${name} SYSTEM ${scope}
      $<TARGET_PROPERTY:${link},INTERFACE_INCLUDE_DIRECTORIES>)
  endforeach()
  set(LORIMEL_LIBRARIES ${name} ${LORIMEL_LIBRARIES} PARENT_SCOPE)
endfunction()
