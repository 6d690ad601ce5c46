#!/usr/bin/env bash
# Fails on sources that differ from .clang-format, and names the command that mends them.
set -o pipefail
cd "$(dirname "$0")/.."
errors=$(find . \( -path ./build -o -path ./generated \) -prune -o \( -name '*.cpp' -o -name '*.h' \) -print0 |
  xargs -0 -P "$(nproc)" -n 40 clang-format --dry-run -Werror 2>&1) && exit
files=$(sed -nE 's/:[0-9]+:[0-9]+: error: code should be clang-formatted.*//p' <<<"$errors" | sort -u | tr '\n' ' ')
[ -n "$files" ] || { echo "$errors"; exit 1; }
echo "not as .clang-format has it; this mends it: clang-format -i $files"
exit 1
