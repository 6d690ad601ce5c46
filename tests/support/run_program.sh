#!/bin/sh
# run_program.sh run_program.exe PROGRAM ARGUMENTS...: starts a Windows program in a test run, and ends it when it is
# ended itself.
#
# A program that is ended from outside gives 0 under Wine, as if it had passed, or had no cases to list. Test programs
# remove a file at their end: while that is there, they haven't come to it.
#
# Whatever Wine starts in the background keeps the program's output for as long as it lives, and a test is only over when
# nobody can write any more. So that goes into a file, which is shown at the end. For a program that is no test, but
# started by one, QUOR_OUTPUT names the file.
output=$QUOR_OUTPUT
if [ -z "$output" ]; then
  output=$(mktemp)
  running=$(mktemp)
  trap 'cat "$output"; rm -f "$running" "$output"' EXIT
fi
trap 'kill -KILL "$program"; exit 143' TERM INT
QUOR_RUNNING=Z:$running wine "$@" </dev/null >>"$output" 2>&1 &
program=$!
wait "$program"
code=$?
if [ -e "$running" ] && [ $code = 0 ]; then
  echo "$2 was ended before it was done" >&2
  code=1
fi
exit $code
