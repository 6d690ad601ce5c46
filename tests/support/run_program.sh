#!/bin/sh
# run_program.sh run_program.exe PROGRAM ARGUMENTS...: starts a Windows program in a test run, and ends it when it is
# ended itself.
#
# Of some hundred programs that begin at the same moment, Wine now and then lets one end before its first instruction,
# without a word. run_program.exe removes the file that waits for it: while that is there, nothing has run yet. Who wants
# to see that as well names the file in QUOR_WAITING.
#
# A program that is ended from outside gives 0 under Wine, as if it had passed, or had no cases to list. Test programs
# remove a second file at their end: while that is there, they haven't come to it.
#
# Whatever Wine starts in the background keeps the program's output for as long as it lives, and a test is only over when
# nobody can write any more. So that goes into a file, which is shown at the end. For a program that is no test, but
# started by one, QUOR_OUTPUT names the file.
waiting=${QUOR_WAITING:-$(mktemp)}
output=$QUOR_OUTPUT
if [ -z "$output" ]; then
  output=$(mktemp)
  running=$(mktemp)
  trap 'cat "$output"; rm -f "$waiting" "$running" "$output"' EXIT
fi
trap 'kill -KILL "$program"; exit 143' TERM INT
for attempt in 1 2 3; do
  QUOR_WAITING=Z:$waiting QUOR_RUNNING=Z:$running wine "$@" </dev/null >>"$output" 2>&1 &
  program=$!
  wait "$program"
  code=$?
  [ -e "$waiting" ] || break
  echo "Wine did not start $2 (code $code, attempt $attempt)" >&2
done
if [ -e "$running" ] && [ $code = 0 ]; then
  echo "$2 was ended before it was done" >&2
  code=1
fi
exit $code
