# Many a profile has `LD_LIBRARY_PATH=$LD_LIBRARY_PATH:/more`. Without an earlier value that begins with an empty place, which
# is the present folder: all programs would load libraries from there, and it may be anybody's.
if [[ -z ${LD_LIBRARY_PATH-} ]]; then export LD_LIBRARY_PATH=/dev/null; fi
# What a login shell reads.
if [[ -r /etc/profile ]]; then . /etc/profile; fi
if [[ -r ~/.bash_profile ]]; then . ~/.bash_profile
elif [[ -r ~/.bash_login ]]; then . ~/.bash_login
elif [[ -r ~/.profile ]]; then . ~/.profile
fi
# Strict servers fix their variables.
case ${LD_LIBRARY_PATH-} in
  /dev/null) unset LD_LIBRARY_PATH ;;
  /dev/null:*) export LD_LIBRARY_PATH="${LD_LIBRARY_PATH#*:}" ;;
  *:/dev/null) export LD_LIBRARY_PATH="${LD_LIBRARY_PATH%:*}" ;;
esac 2>/dev/null
# Many profiles set PATH anew.
if [[ :$PATH: != *:"$HOME/.local/bin":* ]]; then PATH=$PATH:$HOME/.local/bin; fi
# Bash has `logout` only where it reads the profile itself, and none of this. No function: in one, `exit` never leaves stopped
# jobs behind.
if [[ $(\type -t logout) == builtin ]]; then \alias logout=exit; fi

# The user's `alias local=…` is not meant for what follows.
__quilfen_aliases=$(\shopt -p expand_aliases || :)
\shopt -u expand_aliases

# Users type `set -u`, or have it in their profile. Then nothing may be read that is not there. All of this runs without
# standard error: after `set -x` bash tells there what it does, and on strict servers that it may not change a variable. And
# without standard output, since many traps for DEBUG make a title of each command.
__quilfen_prompted() {
  local code=$? codes=("${PIPESTATUS[@]}") jobs= at
  __quilfen_codes=0
  for at in "${!codes[@]}"; do __quilfen_codes+=",PIPESTATUS[$at]=${codes[at]}"; done
  if [[ ${!-} ]]; then jobs=$(builtin jobs -p); fi
  {
    builtin printf '\e]133;D;%s;%s;%s\a' "$QUILFEN_PANE_KEY" $code "${jobs//$'\n'/ }"
    builtin printf '\e]7;file://%s%s\a' "$HOSTNAME" "${PWD//%/%25}"
  } >/dev/tty
  __quilfen_at=${HISTCMD-}
  # Behind a backslash, with which many sequences end, this would be plain text, and also without `promptvars`.
  if [[ ${BASHOPTS-} != *promptvars* ]]; then PS0=${PS0//"$__quilfen_mark_start"/}
  elif [[ ${PS0-} != *__quilfen_started* ]]; then PS0=$__quilfen_mark_start${PS0-}; fi
  return $code
}
__quilfen_mark_start='$({ __quilfen_started; } 2>/dev/null)'
__quilfen_started() {
  # Only the history has the whole line, if its user keeps it there: the last one may be another.
  local line=$(HISTTIMEFORMAT= builtin history 1)
  if [[ $line =~ ^\ *[0-9]+[*\ ]\ (.*) ]]; then line=${BASH_REMATCH[1]}; fi
  # Terminals that share their history read in what others have added.
  if [[ ${HISTCMD-} == "$__quilfen_at" || ${PROMPT_COMMAND[*]-} == *history\ -* ]] &&
    ! __quilfen_keeps_all_but_repeated; then line=; fi
  # Not without need, as the user's own trap for DEBUG sees this one.
  if ! __quilfen_is_marked || [[ ${PROMPT_COMMAND@a} == *x* ]]; then builtin kill -URG $$; fi
  builtin printf '\e]133;C;%s;%s\a' "$QUILFEN_PANE_KEY" "${line//[[:cntrl:]]/ }"
}
__quilfen_keeps_all_but_repeated() {
  [[ ${HISTCONTROL-} =~ ^(ignoredups|erasedups|:)+$ && -z ${HISTIGNORE-} && -o history ]]
}
# After `set -e`, which many scripts leave behind, the code of the last command would end the shell if it came last here.
__quilfen_prompt_command='__quilfen_prompted && :'
# What follows may ask for `PIPESTATUS`. Every command sets it anew, but for `case`, whose second pattern gives it back.
if ((BASH_VERSINFO[0] >= 4)); then
  __quilfen_prompt_command="case . in .) $__quilfen_prompt_command ;;& \$((__quilfen_codes))) esac"
fi
__quilfen_prompt_command="{ $__quilfen_prompt_command; } >/dev/null 2>&1"
# Ours stands in one part with the user's own, which profiles and tools look for there, replace and add to. It comes first,
# since all others change the code of the last command. Bash itself gives that to each part of a list.
__quilfen_is_marked() {
  local all=${PROMPT_COMMAND[*]-}
  [[ $all == "$__quilfen_prompt_command"* || ($all == *__quilfen_prompted* && $all != "$PROMPT_COMMAND") ]]
}
__quilfen_mark_prompts() {
  local others=${PROMPT_COMMAND-}
  if ! __quilfen_is_marked; then
    others=${others//"$__quilfen_prompt_command"/:}
    PROMPT_COMMAND=$__quilfen_prompt_command${others:+$'\n'$others}
  fi
  # Other shells know nothing of ours.
  export -n PROMPT_COMMAND
}
if ! (unset PROMPT_COMMAND) 2>/dev/null; then __quilfen_mark_prompts() { :; }; fi
__quilfen_mark_prompts
# Many profiles set `PROMPT_COMMAND`, and their users read them again with `source ~/.bashrc`. So the shell looks after it
# when it has read a file, and before a line runs. Of lines it is told by a signal that nobody else uses, as `PS0`, which
# earlier versions lack, runs in another process. The last word of the command before stays what it is.
__quilfen_mark_again='{ __quilfen_mark_prompts "$_"; } >/dev/null 2>&1'
trap "$__quilfen_mark_again" URG
if [[ ! $(trap -p RETURN) ]]; then trap "$__quilfen_mark_again" RETURN; fi
builtin eval "$__quilfen_aliases"
builtin unset __quilfen_aliases
