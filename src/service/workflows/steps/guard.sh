# Becomes the program in "$@", and leaves a guard behind. Descriptor 3 leads to the service, which first sends the key by
# which the program's processes are known: it must not stand in the guard's own environment, nor in a list of processes.
read -r QUILFEN_STEP_KEY <&3

marked() {
  if [ -d /proc/self ]; then
    printf 'QUILFEN_STEP_KEY=%s' "$QUILFEN_STEP_KEY" | grep -lszF -f - /proc/[0-9]*/environ | tr -dc '0-9\n'
  else
    ps -AEww -o pid= -o command= | KEY=$QUILFEN_STEP_KEY awk 'index($0, "QUILFEN_STEP_KEY=" ENVIRON["KEY"]) { print $1 }'
  fi
}

guard() {
  trap '' HUP INT TERM
  # Returns when the service hangs up, for whatever reason.
  read -r _
  for round in 1 2 3 4 5 6 7 8 9 10; do
    processes=$(marked)
    [ -n "$processes" ] || break
    case $round in
      1) kill -TERM $processes ;;
      # More than once, for what they start meanwhile.
      8 | 9 | 10) kill -KILL $processes ;;
    esac
    sleep 0.1
  done
  # The rest of the group, with this guard.
  kill -KILL 0
}

# Redirections of a function would leave copies of the program's streams open.
(
  exec </dev/null >/dev/null 2>&1
  guard <&3 &
)
export QUILFEN_STEP_KEY
exec 3<&-
exec "$@"
