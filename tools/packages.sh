# Sourced by ./run, ./test and ./bench/run: the Debian packages that Lorimel is built from.

# What Debian 12 calls otherwise.
case $(. /etc/os-release && echo "${VERSION_ID:-}") in
  12) svg_reader=libqt6svg6 taglib=libtag1-dev ;;
  *) svg_reader=qt6-svg-plugins taglib=libtag-dev ;;
esac

build_packages=(
  build-essential cmake ninja-build pkg-config
  qt6-base-dev libgl-dev libxcb1-dev "$svg_reader" qt6-qpa-plugins qt6-wayland qt6-gtk-platformtheme
  "$taglib" libcurl4-openssl-dev zlib1g-dev libtinyxml2-dev rapidjson-dev libsqlite3-dev
  libchromaprint-dev libavformat-dev libavcodec-dev libavutil-dev libswresample-dev libswscale-dev
)
test_packages=(
  libgtest-dev libgmock-dev ffmpeg fonts-dejavu-core dbus-daemon
)
bench_packages=(
  libbenchmark-dev ffmpeg
)

# Installs those of the named packages that are missing. Where somebody sits at a terminal, apt first lists
# all that comes with them and asks.
need_packages() {
  local missing=() name
  for name in "$@"; do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$name" 2>/dev/null)" = installed ] || missing+=("$name")
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "Installing ${missing[*]}"
  local as_root=()
  [ "$(id -u)" -eq 0 ] || as_root=(sudo)
  "${as_root[@]}" apt-get update -qq
  local install=("${as_root[@]}" env DEBIAN_FRONTEND=noninteractive
    apt-get install --no-install-recommends "${missing[@]}")
  if [ -t 0 ] && [ -t 1 ]; then
    "${install[@]}"
  else
    "${install[@]}" -y -qq >/dev/null
  fi
}

# Configures the preset once; later builds notice changed build files by themselves.
build_preset() {
  [ -f "build/$1/build.ninja" ] || cmake --preset "$1" >/dev/null
  cmake --build --preset "$1"
}
