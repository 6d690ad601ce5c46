# Sourced by run and test: sees to everything that building and running need, and is quick when all is there.
set -euo pipefail
# People export these for other programs of theirs.
unset CDPATH CC CXX CFLAGS CXXFLAGS CPPFLAGS LDFLAGS CPATH C_INCLUDE_PATH CPLUS_INCLUDE_PATH LIBRARY_PATH
unset SDL_VIDEODRIVER SDL_VIDEO_DRIVER SDL_AUDIODRIVER SDL_AUDIO_DRIVER
USER=$(id -un); export USER WINEARCH=win64
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)
cd "$root"
. cmake/progress.sh

# Debian packages, with the file that tells that each is installed. Wine starts without its preloader too, but then one
# program in some thousand ends before its first instruction, without a word: Linux puts a program's heap anywhere, now
# and then where Windows has a page of its own.
system_packages=(
  g++-mingw-w64-x86-64-posix:/usr/bin/x86_64-w64-mingw32-g++-posix
  g++:/usr/bin/g++ cmake:/usr/bin/cmake ninja-build:/usr/bin/ninja ccache:/usr/bin/ccache
  dpkg-dev:/usr/bin/dpkg-source wine:/usr/bin/wine
  wine64-preloader:/usr/lib/wine/wine64-preloader xvfb:/usr/bin/Xvfb xdotool:/usr/bin/xdotool
  imagemagick:/usr/bin/convert mesa-vulkan-drivers:/usr/share/vulkan/icd.d/lvp_icd.x86_64.json
  vulkan-validationlayers:/usr/share/vulkan/explicit_layer.d/VkLayer_khronos_validation.json
  libgtest-dev:/usr/include/gtest/gtest.h spirv-tools:/usr/bin/spirv-val clang-format:/usr/bin/clang-format
  vulkan-tools:/usr/bin/vulkaninfo openbox:/usr/bin/openbox xterm:/usr/bin/xterm
)

fail() { # what went wrong
  stop_telling
  echo "$1"
  exit 1
}

install_system_packages() {
  local entry missing=() as_root=()
  for entry in "${system_packages[@]}"; do [ -e "${entry#*:}" ] || missing+=("${entry%%:*}"); done
  command -v npm >/dev/null || missing+=(npm)
  [ ${#missing[@]} -gt 0 ] || return 0
  say "setup: installing ${missing[*]}"
  if [ "$(id -u)" != 0 ]; then
    as_root=(sudo)
    sudo -v || fail "setup: sudo can't install them: as root, do it by hand: apt-get install ${missing[*]}"
  fi
  { step "reading Debian's package lists" build/apt.log "${as_root[@]}" apt-get -q update &&
    step "installing packages" build/apt.log "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
      apt-get -qy -o APT::Status-Fd=1 -o DPkg::Lock::Timeout=-1 install "${missing[@]}"; } ||
    fail "setup: installing failed: install these packages by hand: ${missing[*]} (see build/apt.log)"
}

# The libraries for Windows lie in the user's cache under the hash of their recipe, for every clone to share.
install_libraries() {
  local hash
  hash=$(cat cmake/dependencies.txt cmake/build_dependencies.sh cmake/third_party/CMakeLists.txt cmake/mingw.cmake | sha256sum | cut -c1-16)
  export QUOR_LIBRARIES=${XDG_CACHE_HOME:-$HOME/.cache}/quorvane/$hash
  ln -sfn "$QUOR_LIBRARIES" build/libraries # where an editor's CMake finds them
  [ -f "$QUOR_LIBRARIES/complete" ] && return
  mkdir -p "$QUOR_LIBRARIES"
  exec 8>"$QUOR_LIBRARIES.lock"
  step "waiting for another run that builds the libraries" /dev/null flock 8
  if [ ! -f "$QUOR_LIBRARIES/complete" ]; then
    say "setup: building the libraries, once"
    echo "$QUOR_LIBRARIES/work/log" >"$QUOR_STEPS/building the libraries"
    cmake/build_dependencies.sh "$QUOR_LIBRARIES" >build/libraries.log 2>&1 || fail "$(cat build/libraries.log)"
    rm "$QUOR_STEPS/building the libraries"
    touch "$QUOR_LIBRARIES/complete"
  fi
  exec 8>&-
}

configure() { # preset: anew when the clone was moved or copied, too
  local done=build/$1/CMakeFiles/configured paths="$root $QUOR_LIBRARIES"
  [ "$(cat "$done" 2>&1)" = "$paths" ] || { cmake --fresh --preset "$1" && echo "$paths" >"$done"; }
}

# build PRESET TARGETS...: configures what is new and builds.
build() {
  local preset=$1 log=$root/build/$1.log; shift
  { step "configuring the $preset build" "$log" configure "$preset" &&
    step "building for $preset" "$log" cmake --build "build/$preset" ${QUOR_JOBS:+-j$QUOR_JOBS} -- "$@"; } ||
    fail "$(grep -E -A 12 'error|FAILED|Error' "$log" | head -n 80; echo "building failed: see build/$preset.log")"
}

mkdir -p build
# One run at a time sets up and builds. What tells how far it is holds the lock, and ends before the programs start.
exec 9>build/lock
flock -w 2 9 || { echo "waiting for another ./run or ./test that builds here"; flock 9; }
start_telling
exec 9>&-
# What runs in the background doesn't hear of Ctrl+C, and Wine's programs hang on nobody. But all that a run has started
# knows its QUOR_STEPS.
end_programs() {
  trap '' INT TERM HUP # pressed again, it would leave the rest
  stop_telling
  export -n QUOR_STEPS
  kill $(jobs -p) 2>/dev/null || true
  for signal in TERM KILL; do
    kill -$signal $(grep -lszxF "QUOR_STEPS=$QUOR_STEPS" /proc/[0-9]*/environ | cut -d/ -f3) 2>/dev/null && sleep 1 || true
  done
}
trap end_programs EXIT
trap 'trap - INT; kill -INT $$' INT # not an exit: a loop around ends with it
trap 'trap "" HUP; exit 129' HUP # the terminal is closed, which is told twice
install_system_packages
# A compiler cache of our own: the limit holds for all that lies in it.
export CCACHE_DIR=${XDG_CACHE_HOME:-$HOME/.cache}/quorvane/ccache CCACHE_MAXSIZE=20G
export CCACHE_BASEDIR=$root CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=time_macros
install_libraries
export WINEDEBUG=${WINEDEBUG:--all} WINEDLLOVERRIDES='mscoree,mshtml=' LC_ALL=C.UTF-8
export WINEPATH="Z:${root//\//\\}\\build\\bin"
export XDG_DATA_HOME=$root/build/home # where Wine keeps its Recycle Bin

start_display() { # a virtual display, with a graphics card and a sound card that are as virtual
  export VK_DRIVER_FILES=$QUOR_LIBRARIES/mesa/lvp_icd.json ALSA_CONFIG_PATH=$QUOR_LIBRARIES/silent.asound
  export PULSE_SERVER=/dev/null # Wine asks the user's own sound server first
  export WINE_D3D_CONFIG=csmt=0 # Direct3D draws on the thread that asks: with a thread of its own both wait at full speed
  unset VK_ICD_FILENAMES
  # Not in the clone: ALSA takes a blank for the end of the path.
  [ -f "$ALSA_CONFIG_PATH" ] || printf 'pcm.!default { type null }\nctl.!default { type null }\n' >"$ALSA_CONFIG_PATH"
  rm -f build/display
  Xvfb -displayfd 3 -screen 0 1920x1080x24 -nolisten tcp -noreset 3>build/display >/dev/null 2>&1 &
  until [ -s build/display ]; do sleep 0.05; done
  DISPLAY=:$(cat build/display); export DISPLAY
}

# The user's own display has the machine's own graphics card. Where Vulkan finds none, a newer software driver takes the
# place of the machine's; beside a card there is none, for programs to choose the card.
use_own_display() {
  if [[ $(vulkaninfo --summary 2>/dev/null) == *DEVICE_TYPE_*_GPU* ]]; then
    export VK_LOADER_DRIVERS_DISABLE='lvp_icd*'
  else
    export VK_DRIVER_FILES=$QUOR_LIBRARIES/mesa/lvp_icd.json
  fi
}

# Wine's settings for the tests, on displays where nobody manages windows.
set_wine_for_tests() {
  wine reg add 'HKCU\Software\Wine\WineDbg' /v ShowCrashDialog /t REG_DWORD /d 0 /f
  # Otherwise every window that closes waits two seconds for a window manager.
  wine reg add 'HKCU\Software\Wine\X11 Driver' /v Managed /d N /f
}

make_wine_folder() { # a command that changes its settings
  wineserver -k
  rm -rf "$WINEPREFIX" # one that was stopped halfway would stay broken
  # In the background: Wine's own programs don't heed Ctrl+C, but a wait ends with it.
  wineboot -i & wait $! && wineserver -w && wine winecfg -v win10 && "$@" && wineserver -w
}

# start_wine [COMMAND]: starts Wine's services in WINEPREFIX, which is made at first, with settings by the command. They
# start first and with their output closed: they would hold the output of whoever started them.
start_wine() {
  if [ ! -f "$WINEPREFIX/complete" ]; then
    step "making a Windows for the programs" build/wine.log make_wine_folder "${1:-true}" ||
      fail "setup: Wine doesn't start: see build/wine.log"
    touch "$WINEPREFIX/complete"
  fi
  (
    unset QUOR_STEPS # they stay for another ./run
    wineserver -p >/dev/null 2>&1 </dev/null || true
    wine cmd /c exit >/dev/null 2>&1 </dev/null
    { wine build/windows/tools/hold_desktop.exe 2>/dev/null </dev/null & } | head -n 1 >/dev/null
  )
}

stop_wine() {
  end_programs
  exec 8<&- # what ./run holds
  flock -no "${WINEPREFIX%/*}" wineserver -k >/dev/null 2>&1 || true # unless another ./run still has its program there
}
