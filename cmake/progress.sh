# Sourced by whoever runs long steps: one line tells which run and how far each is. On a terminal it is rewritten every
# second, elsewhere a new one comes now and then.
#
#   start_telling
#   step "building SDL" sdl.log ninja -C ...   as often as needed, also side by side and in programs started from here
#   say "a message"                            a line of its own meanwhile
#   stop_telling                               before others write

start_telling() {
  QUOR_STEPS=$(mktemp -d) # a file for each step that runs, with the name of its log
  export QUOR_STEPS
  tell_steps & telling=$!
}

stop_telling() {
  [ -d "${QUOR_STEPS:-}" ] || return 0
  { kill "$telling" && wait "$telling"; } 2>/dev/null || true
  rm -rf "$QUOR_STEPS"
  [ ! -t 1 ] || printf '\r\e[K'
}

say() {
  [ ! -t 1 ] || printf '\r\e[K'
  echo "$1"
}

# step NAME LOG COMMAND...: runs a command with its output in LOG.
step() {
  local name=$1 log=$2 code=0; shift 2
  [ ! -d "${QUOR_STEPS:-}" ] || echo "$log" >"$QUOR_STEPS/$name"
  "$@" >"$log" 2>&1 </dev/null || code=$?
  [ ! -d "${QUOR_STEPS:-}" ] || rm -f "$QUOR_STEPS/$name"
  return "$code"
}

# The last word in a log on how far its command is: ninja's "[3/14] ..." or apt's "pmstatus:cmake:21.4:...". A folder
# stands for those of its logs that are being written.
how_far() {
  if [ -d "$1" ]; then
    local log
    for log in $(find "$1" -name '*.log' -newermt '-10 seconds'); do echo -n " ($(basename "$log" .log)$(how_far "$log"))"; done
    return
  fi
  tail -c 20000 "$1" | sed -nE 's/^\[([0-9]+)\/([0-9]+)\].*/ \1 of \2/p; s/^..status:[^:]*:([0-9]+).*/ \1 %/p' | tail -n 1
}

tell_steps() {
  set +e
  local file line last=$SECONDS
  while sleep 1; kill -0 $$; do # a run that was ended by force takes this with it
    line=
    for file in "$QUOR_STEPS"/*; do
      [ ! -f "$file" ] || line+="${line:+, }${file##*/}$(how_far "$(cat "$file")")"
    done
    if [ -z "$line" ]; then
      continue # somebody may be asking for a password
    elif [ -t 1 ]; then
      printf '\r\e[K\e[?7l%s\e[?7h' "$line" # without a second line when it is too long
    elif ((SECONDS >= last + 20)); then
      echo "$line"
      last=$SECONDS
    fi
  done 2>/dev/null
  rm -rf "$QUOR_STEPS"
}
