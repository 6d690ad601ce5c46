#!/usr/bin/env bash
# build_dependencies.sh OUT: fetches the libraries listed in dependencies.txt from the machine's own Debian mirror
# and npm registry, and builds them for Windows into OUT. The machine's package sources stay as they are.
set -euo pipefail
here=$(cd "$(dirname "${BASH_SOURCE[0]}")" && pwd)
out=$(realpath -m "$1")
work=$out/work
mkdir -p "$out"/{include,lib,bin,fonts,licenses,mesa} "$work"/{download,source,log}

trap 'echo "setup: building the libraries stopped at line $LINENO of build_dependencies.sh (see $out)"' ERR

# The mirror that the machine itself uses, in either form of its list.
uri=$(cat /etc/apt/sources.list.d/debian.sources /etc/apt/sources.list 2>/dev/null |
  sed -nE 's/^(URIs:|deb( \[[^]]*\])?) *([^ ]+).*/\3/p' | head -1) || true
[ -n "$uri" ] || { echo "setup: no Debian package source is configured on this machine"; exit 1; }

# Package lists of one suite, in a folder of our own. A mirror that stands still is good enough: the versions are pinned.
read_suite() {
  local suite=$1 folder=$work/apt/$1 kind
  [ -f "$folder/ready" ] && return
  mkdir -p "$folder"/{lists,archives}/partial
  for kind in deb deb-src; do
    echo "$kind [signed-by=/usr/share/keyrings/debian-archive-keyring.gpg] $uri $suite main"
  done > "$folder/sources.list"
  printf '%s\n' "Dir::Etc::sourcelist \"$folder/sources.list\";" 'Dir::Etc::sourceparts "/dev/null";' \
    "Dir::State::lists \"$folder/lists\";" "Dir::Cache::archives \"$folder/archives\";" \
    "Dir::Cache::pkgcache \"$folder/packages.bin\";" "Dir::Cache::srcpkgcache \"$folder/sources.bin\";" \
    'Acquire::Retries "2";' 'Acquire::Check-Valid-Until "false";' 'APT::Sandbox::User "root";' > "$folder/apt.conf"
  APT_CONFIG=$folder/apt.conf apt-get -qq --error-on=any update >>"$work/log/apt.log" 2>&1 && touch "$folder/ready"
}

# Runs apt-get for one suite in the folder of one library: suite, name, apt-get's words.
ask_suite() {
  local suite=$1 folder=$work/download/$2; shift 2
  rm -rf "$folder"; mkdir -p "$folder"
  (cd "$folder" && APT_CONFIG=$work/apt/$suite/apt.conf apt-get -qq "$@") >>"$work/log/apt.log" 2>&1
}

# Fetches one library: kind, name, version, suites. A failed download is tried again, then from the next suite.
fetch() {
  local kind=$1 name=$2 version=$3 suite attempt package; shift 3
  for package in "$name=$version" "$name"; do
    for suite in "$@"; do
      read_suite "$suite" || continue
      for attempt in 1 2 3; do
        case $kind in
          package) ask_suite "$suite" "$name" download "$package" && return ;;
          source) ask_suite "$suite" "$name" --download-only source "$package" && return ;;
        esac
        sleep 1
      done
    done
  done
  echo "setup: $name $version can't be had from Debian's mirror: check the network and start again"
  return 1
}

fetch_fonts() { # npm package, version, faces
  local name=$1 version=$2 folder=$work/download/$1 face; shift 2
  rm -rf "$folder"; mkdir -p "$folder"
  (cd "$folder" && npm pack --silent "$name@$version" && tar xzf ./*.tgz) >>"$work/log/npm.log" 2>&1 ||
    { echo "setup: the fonts of $name $version can't be had from the npm registry: check the network and start again"; return 1; }
  for face in "$@"; do cp "$folder"/package/*/*_"$face".ttf "$out/fonts/"; done
  cp "$folder/package/LICENSE_FONT" "$out/licenses/$(basename "$name").LICENSE.txt"
}

unpack_source() {
  rm -rf "$work/source/$1"
  dpkg-source --skip-patches --no-check -x "$work/download/$1"/*.dsc "$work/source/$1" >>"$work/log/apt.log"
}

# The notices of what is linked or shipped, for the players' folder: name, the package's list of them. The common licences
# that such a list only names come behind it.
write_notice() {
  local name=$1 list=$2 license
  { cat "$list"
    for license in $(grep -oE '/usr/share/common-licenses/[A-Za-z0-9.-]*[A-Za-z0-9]' "$list" | sort -u); do
      printf '\n\n%s\n\n' "$license"; cat "$license"
    done; } >"$out/licenses/$name.LICENSE.txt"
}

build() { # name, source folder, CMake's words
  local name=$1 source=$2; shift 2
  { cmake -GNinja -S "$source" -B "$work/build/$name" -DCMAKE_INSTALL_PREFIX="$out" \
      -DCMAKE_TOOLCHAIN_FILE="$here/mingw.cmake" -DCMAKE_BUILD_TYPE=Release -DCMAKE_CXX_COMPILER_LAUNCHER=ccache \
      -DCMAKE_C_COMPILER_LAUNCHER=ccache -DCMAKE_DISABLE_PRECOMPILE_HEADERS=ON "$@" &&
    ninja -C "$work/build/$name" -j"${at_once:-$((($(nproc) + 1) / 2))}" install; } >"$work/log/$name.log" 2>&1 ||
    { echo "setup: building $name failed:"; tail -n 30 "$work/log/$name.log"; return 1; }
}

for suite in $(awk '/^(package|source)/ { for (i = 4; i <= NF; i++) if (!seen[$i]++) print $i }' "$here/dependencies.txt"); do
  read_suite "$suite" & done
wait
compgen -G "$work/apt/*/ready" >/dev/null ||
  { echo "setup: Debian's mirror doesn't answer: check the network and start again"; exit 1; }
jobs=()
while read -r kind name version suites; do
  case $kind in package | source)
    # shellcheck disable=SC2086
    fetch "$kind" "$name" "$version" $suites & jobs+=($!) ;;
  esac
done < "$here/dependencies.txt"
version_of() { awk -v name="$1" '$2 == name { print $3 }' "$here/dependencies.txt"; }
fetch_fonts @expo-google-fonts/source-sans-3 "$(version_of @expo-google-fonts/source-sans-3)" 400Regular 500Medium 600SemiBold 700Bold
fetch_fonts @expo-google-fonts/oswald "$(version_of @expo-google-fonts/oswald)" 500Medium 600SemiBold 700Bold
for job in "${jobs[@]}"; do wait "$job"; done

for package in "$work"/download/{lib*,nlohmann*,googletest}/*.deb; do dpkg -x "$package" "$work/root"; done
for name in glslang libsdl3 fmtlib spdlog imgui vkbasalt; do unpack_source "$name"; done
for folder in toml++ nlohmann vulkan vk_video stb nanosvg; do
  rm -rf "$out/include/$folder"; cp -r "$work/root/usr/include/$folder" "$out/include/"
done
cp "$work"/root/usr/include/{xx*.h,volk.h} "$out/include/"
find "$work/root" -name volk.c -exec cp {} "$out/include/" \;
rm -rf "$out"/include/{spdlog,fmt}
cp -r "$work/source/spdlog/include/spdlog" "$work/source/fmtlib/include/fmt" "$out/include/"

# SDL 3.2.10 prints an ordinal as if it were a name when a system library lacks a function, and crashes on it.
sed -i 's/"Failed loading %s", name)/"Failed loading %s", (size_t)name >> 16 ? name : "by ordinal")/' \
  "$work/source/libsdl3/src/loadso/windows/SDL_sysloadso.c"

# All at once: SDL's configuration alone keeps one core busy for as long as the others take together. Then it has all
# cores to itself.
jobs=()
at_once=$(nproc) build sdl "$work/source/libsdl3" -DSDL_SHARED=OFF -DSDL_STATIC=ON -DSDL_TEST_LIBRARY=OFF \
  -DSDL_RENDER=OFF -DSDL_GPU=OFF -DSDL_CAMERA=OFF & jobs+=($!)
build third_party "$here/third_party" -DSOURCES="$work/source" & jobs+=($!)
build googletest "$work/root/usr/src/googletest" -DCMAKE_INSTALL_PREFIX="$out/googletest" & jobs+=($!) # apart: native tests have their own
glslang=(-DENABLE_OPT=OFF -DENABLE_GLSLANG_BINARIES=OFF -DGLSLANG_TESTS=OFF -DBUILD_EXTERNAL=OFF -DENABLE_HLSL=OFF
  -DENABLE_SPVREMAPPER=OFF)
build glslang "$work/source/glslang" "${glslang[@]}" & jobs+=($!)
# Also for this machine: the build compiles shaders, and so do the tests under the sanitizers.
build native-glslang "$work/source/glslang" "${glslang[@]}" -DCMAKE_TOOLCHAIN_FILE= -DCMAKE_INSTALL_PREFIX="$out/native" \
  -DCMAKE_POSITION_INDEPENDENT_CODE=ON & jobs+=($!)
for job in "${jobs[@]}"; do wait "$job"; done
cp "$work"/source/glslang/SPIRV/*.h* "$out/include/glslang/SPIRV/" # the SPIR-V builder's headers: not installed by glslang itself

# Shader texts for scaling and anti-aliasing, as published.
mkdir -p "$out"/shaders/{smaa,fsr1}
basalt=$work/source/vkbasalt
cp "$basalt"/src/shader/smaa.h "$basalt"/src/{AreaTex,SearchTex}.h "$out/shaders/smaa/"
tar xJf "$work"/download/godot/godot_*.orig.tar.xz -C "$out/shaders/fsr1" --strip-components=3 --wildcards '*/thirdparty/amd-fsr/*'

for name in libtomlplusplus-dev libxxhash-dev libstb-dev nlohmann-json3-dev libnanosvg-dev libvulkan-dev libvulkan-volk-dev; do
  write_notice "$name" "$work/root/usr/share/doc/$name/copyright"
done
for name in glslang libsdl3 fmtlib spdlog imgui; do write_notice "$name" "$work/source/$name/debian/copyright"; done
write_notice libstdc++-and-libgcc /usr/share/doc/gcc-mingw-w64-x86-64-posix-runtime/copyright
write_notice winpthread /usr/share/doc/mingw-w64-x86-64-dev/copyright
# Those of the shader texts stand at their top.
sed '/^#/,$d' "$basalt/src/shader/cas.frag.glsl" >"$out/licenses/cas.LICENSE.txt"
sed '/^#/,$d' "$out/shaders/smaa/SearchTex.h" >"$out/licenses/smaa.LICENSE.txt"
mv "$out/shaders/fsr1/license.txt" "$out/licenses/fsr1.LICENSE.txt"

# The C++ runtime that the programs ship with, and a newer software Vulkan driver for the tests.
for file in libstdc++-6.dll libgcc_s_seh-1.dll libwinpthread-1.dll; do
  cp "$(x86_64-w64-mingw32-g++-posix -print-file-name=$file)" "$out/bin/"
done
dpkg -x "$work"/download/mesa-vulkan-drivers/*.deb "$work/mesa"
cp "$work/mesa/usr/lib/x86_64-linux-gnu/libvulkan_lvp.so" "$out/mesa/"
sed "s#\"[^\"]*libvulkan_lvp.so\"#\"$out/mesa/libvulkan_lvp.so\"#" "$work/mesa/usr/share/vulkan/icd.d/lvp_icd.json" > "$out/mesa/lvp_icd.json"
mv "$work/log" "$out/log.$$" && rm -rf "$work" && mv "$out/log.$$" "$out/log"
