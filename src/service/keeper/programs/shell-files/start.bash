# What a login shell reads.
if [[ -r /etc/profile ]]; then . /etc/profile; fi
if [[ -r ~/.bash_profile ]]; then . ~/.bash_profile
elif [[ -r ~/.bash_login ]]; then . ~/.bash_login
elif [[ -r ~/.profile ]]; then . ~/.profile
fi
# Many profiles set PATH anew.
if [[ :$PATH: != *:"$HOME/.local/bin":* ]]; then PATH=$PATH:$HOME/.local/bin; fi

# Users type `set -u`, or have it in their profile. Then nothing may be read that is not there.
__quilfen_prompted() {
  local code=$?
  if [[ ${__quilfen_hides_blank-} ]]; then
    local last=$(HISTTIMEFORMAT= builtin history 1)
    if [[ $last =~ ^\ *([0-9]+)[*\ ]\ \  ]]; then builtin history -d "${BASH_REMATCH[1]}"; fi
  fi
  builtin printf '\e]133;D;%s\a\e]7;file://%s%s\a' "$QUILFEN_PANE_KEY" "$HOSTNAME" "${PWD//%/%25}"
  return $code
}
__quilfen_started() {
  local line=$(HISTTIMEFORMAT= builtin history 1)
  if [[ $line =~ ^\ *[0-9]+[*\ ]\ (.*) ]]; then line=${BASH_REMATCH[1]}; fi
  builtin printf '\e]133;C;%s;%s\a' "$QUILFEN_PANE_KEY" "${line//[[:cntrl:]]/ }"
}
# Only the history has the whole line. Who keeps lines with a blank in front out of it still does: they leave it at the
# next prompt.
case :${HISTCONTROL-}: in
  *:ignorespace:*) __quilfen_hides_blank=1 HISTCONTROL=${HISTCONTROL//ignorespace/} ;;
  *:ignoreboth:*) __quilfen_hides_blank=1 HISTCONTROL=${HISTCONTROL//ignoreboth/ignoredups} ;;
esac
PS0=${PS0-}'$(__quilfen_started)'
if ((BASH_VERSINFO[0] * 100 + BASH_VERSINFO[1] >= 501)); then
  PROMPT_COMMAND=(__quilfen_prompted "${PROMPT_COMMAND[@]}")
else
  PROMPT_COMMAND=__quilfen_prompted${PROMPT_COMMAND:+$'\n'$PROMPT_COMMAND}
fi
