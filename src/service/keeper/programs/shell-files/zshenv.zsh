# Zsh finds this file through ZDOTDIR. Everything else is read from where it would be without it.
if (( ${+QUILFEN_ZDOTDIR} )); then
  export ZDOTDIR=$QUILFEN_ZDOTDIR
  unset QUILFEN_ZDOTDIR
else
  unset ZDOTDIR
fi
if [[ -r ${ZDOTDIR:-$HOME}/.zshenv ]]; then source "${ZDOTDIR:-$HOME}/.zshenv"; fi

if [[ -o interactive ]]; then
  __quilfen_prompted() {
    builtin printf '\e]133;D;%s\a\e]7;file://%s%s\a' "$QUILFEN_PANE_KEY" "$HOST" "${PWD//\%/%25}"
  }
  __quilfen_started() {
    builtin printf '\e]133;C;%s;%s\a' "$QUILFEN_PANE_KEY" "${1//[[:cntrl:]]/ }"
  }
  typeset -ga precmd_functions preexec_functions
  precmd_functions+=(__quilfen_prompted)
  preexec_functions+=(__quilfen_started)
fi
