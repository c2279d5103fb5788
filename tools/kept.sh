#!/usr/bin/env bash
# Makes content once for all builds and working copies on this machine.
#   kept.sh FOLDER "FILE ..." "INPUT ..." COMMAND...
# What the command writes into FOLDER (the FILEs, or "." for all of it) is kept under a name that follows from the
# inputs, which are files and folders of the project. The next call with the same inputs takes it from there.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
folder=$1 files=$2 inputs=${3//"$PWD"/.}
shift 3
name=$({ echo "$files ${1##*/}"; find $inputs -type f -print0 | sort -z | xargs -0 sha256sum; } | sed 's| \./[^ ]*/| |' | sha256sum)
store=${XDG_CACHE_HOME:-$HOME/.cache}/korvandel
kept=$store/${name%% *}
mkdir -p "$folder" "$store"
if [ ! -d "$kept" ]; then
  "$@"
  fresh=$(mktemp -d "$store/new.XXXXXX")
  trap 'rm -rf "$fresh"' EXIT
  (cd "$folder" && cp -r $files "$fresh")
  mv -T "$fresh" "$kept" 2>/dev/null || true  # another build was quicker
  find "$store" -mindepth 1 -maxdepth 1 -mtime +30 -exec rm -rf {} + 2>/dev/null || true  # others come and go there
else
  cp -r "$kept/." "$folder"
  touch "$kept"
fi
