# $1 is the file that the shell in $3 reads first, and $2 its text. Somebody may have removed it.
{ read -rd '' <"$1"; } 2>/dev/null
if [ "$REPLY" != "$2" ]; then
  (
    PATH=/usr/bin:/bin:$PATH
    umask 077
    # In one step: other shells may be reading it, and on a full disk the former text has to stay.
    mkdir -p "${1%/*}" && printf %s "$2" >"$1.$$" && mv -f "$1.$$" "$1" || rm -f "$1.$$"
  ) 2>/dev/null
  if [ ! -e "$1" ]; then exec "$3" -l; fi
fi
shift 3
