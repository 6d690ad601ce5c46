#!/bin/sh
# run_program.sh run_program.exe PROGRAM ARGUMENTS...: starts a Windows program in a test run.
#
# Of some hundred programs that begin at the same moment, Wine now and then lets one end before its first instruction,
# without a word. run_program.exe removes the file that waits for it: while that is there, nothing has run yet.
#
# Whatever Wine starts in the background keeps the program's output for as long as it lives, and a test is only over when
# nobody can write any more. So that goes into a file.
waiting=$(mktemp)
output=$(mktemp)
trap 'cat "$output"; rm -f "$waiting" "$output"' EXIT
for attempt in 1 2 3; do
  QUOR_WAITING=Z:$waiting wine "$@" >>"$output" 2>&1
  code=$?
  [ -e "$waiting" ] || break
  echo "Wine did not start $2 (code $code, attempt $attempt)" >&2
done
exit $code
