# What ./play and ./check share: packages, configuration, build. Sourced with the project as current folder.
packages="clang-19 lld-19 mold ccache cmake ninja-build pkg-config libsdl2-dev libepoxy-dev
  libfreetype-dev libharfbuzz-dev libicu-dev nlohmann-json3-dev libyaml-cpp-dev libcurl4-openssl-dev libpng-dev libjpeg-dev
  libvorbis-dev libgtest-dev libgmock-dev libbenchmark-dev fonts-unifont libgl1-mesa-dri libegl1 libgles2"
[ -z "${SANITIZE:-}" ] || packages="$packages libclang-rt-19-dev llvm-19"

install_packages() {
  if ! command -v apt-get >/dev/null; then
    echo "This isn't Debian or Ubuntu: packages like these must be there already:" $packages >&2
    return 0
  fi
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $packages 2>/dev/null || true)
  missing=$(for p in $packages; do
    echo "$installed" | grep -qx "installed $p" || echo "$p"
  done)
  [ -n "$missing" ] || return 0
  sudo=
  if [ "$(id -u)" != 0 ]; then
    sudo=sudo
    echo "Mizzlewick needs some packages of your system; sudo may ask for your password."
  fi
  echo "Installing:" $missing
  $sudo apt-get update -qq
  $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=600 $missing >/dev/null || {
    echo "Not all of them could be installed. Debian 12, Ubuntu 24.04 and newer ones have them." >&2
    return 1
  }
}

# build FOLDER [cmake options…]: configures once, then only builds what changed.
build() {
  folder=$1
  shift
  [ -f "$folder/build.ninja" ] ||
    cmake -S . -B "$folder" -G Ninja -DCMAKE_CXX_COMPILER=clang++-19 "$@" >"$folder.log" 2>&1 ||
    { cat "$folder.log"; return 1; }
  cmake --build "$folder" ${target:+--target $target}
}
