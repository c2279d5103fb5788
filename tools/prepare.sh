# Shared by ./play and ./check: installs what is missing and builds. Talks on standard error only.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
export CCACHE_BASEDIR=$root CCACHE_NOHASHDIR=1  # a second working copy compiles nothing anew

say() { printf '%s\n' "$*" >&2; }
fail() { say "$0: $*"; exit 1; }
trap 'exit 130' INT  # nothing has failed then

case $root in *[]\"\#\$\;\<\>\[\\\|]*) fail "rename the folder $root: none of \" # \$ ; < > [ ] \\ | may be in its path" ;; esac
# Without a home that can be written to, what is compiled and rendered is kept beside the build.
mkdir -p "${XDG_CACHE_HOME:=${HOME:-$root/build}/.cache}" 2>/dev/null && [ -w "$XDG_CACHE_HOME" ] || XDG_CACHE_HOME=$root/build/.cache
export XDG_CACHE_HOME

install_missing() {
  command -v dpkg-query >/dev/null || fail "this needs Debian 12 or a system with its packages: $(tr '\n' ' ' <"$root/tools/packages")"
  local package missing=()
  for package in $(cat "$root/tools/packages"); do
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
  [ ${#missing[@]} = 0 ] && return
  local as_root=()
  [ "$(id -u)" = 0 ] || { command -v sudo >/dev/null || fail "install these packages first: ${missing[*]}"; as_root=(sudo); }
  say "Installing ${missing[*]}"
  local log=$(mktemp)
  { "${as_root[@]}" apt-get update -q &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends "${missing[@]}"
  } >"$log" 2>&1 || { tail -n 5 "$log" >&2; fail "could not install: ${missing[*]}"; }
  rm -f "$log"
}

# Says that something is built, and shows on a terminal how far ninja is. Without work there is only a step or two: it
# looks for new files.
progress() {
  local step told
  while read -r step _; do
    [[ $step =~ ^\[[0-9]+/([0-9]+)\]$ && ${BASH_REMATCH[1]} -gt 2 ]] || continue
    [ -n "${told-}" ] || say "Building ($1)"
    told=1
    [ ! -t 2 ] || printf '\r%s' "$step" >&2
  done
  [ ! -t 2 ] || printf '\r\033[K' >&2
}

# What the steps that failed have said, without their commands.
failures() { awk '/^ninja: (error|fatal)/; /^FAILED/ { getline; said = 1; next } /^(\[|ninja:)/ { said = 0 } said' "$1" | cut -c1-300 | head -n 30; }

# Among pages of complaints nobody would find this one.
check_space() { ! grep -q "No space left on device" "$1" || fail "the disk is full"; }

# build PRESET TARGET...
build() {
  local preset=$1 log=$root/build/$1.log folder=$root/build/$1
  shift
  mkdir -p "$root/build"
  exec 9>>"$log"
  flock -w 2 9 || { say "Waiting for another build"; flock 9; }
  # What was set up halfway, or before the working copy was moved here, is of no use.
  [ -f "$folder/build.ninja" ] && grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" "$folder/CMakeCache.txt" ||
    (rm -rf "$folder" && cd "$root" && cmake --preset "$preset") >"$log" 2>&1 ||
    { check_space "$log"; tail -n 20 "$log" >&2; fail "the build could not be set up; see $log"; }
  ninja -C "$folder" "$@" 2>&1 | tee "$log" | progress "$preset" ||
    { check_space "$log"; failures "$log" >&2; fail "the build failed; see $log"; }
  exec 9>&-
}
