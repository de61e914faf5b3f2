# Zsh finds this file through ZDOTDIR. Everything else is read from where it would be without it.
if (( ${+QUILFEN_ZDOTDIR} )); then
  export ZDOTDIR=$QUILFEN_ZDOTDIR
  unset QUILFEN_ZDOTDIR
else
  unset ZDOTDIR
fi
# For a profile with `LD_LIBRARY_PATH=$LD_LIBRARY_PATH:/more`. See start.bash.
if [[ -z ${LD_LIBRARY_PATH-} ]]; then export LD_LIBRARY_PATH=/dev/null; fi
if [[ -r ${ZDOTDIR:-$HOME}/.zshenv ]]; then source "${ZDOTDIR:-$HOME}/.zshenv"; fi

if [[ -o interactive ]]; then
  # After `set -x` zsh tells all that it does on standard error.
  __quilfen_prompted() {
    {
      builtin printf '\e]133;D;%s;%s;%s\a' "$QUILFEN_PANE_KEY" $? "${(@v)jobstates}"
      builtin printf '\e]7;file://%s%s\a' "$HOST" "${PWD//\%/%25}"
    } 2>/dev/null
  }
  __quilfen_started() {
    { builtin printf '\e]133;C;%s;%s\a' "$QUILFEN_PANE_KEY" "${1//[[:cntrl:]]/ }" } 2>/dev/null
  }
  # Once, when all of the profile has been read.
  __quilfen_profiled() {
    {
      precmd_functions=(${precmd_functions[@]:#__quilfen_profiled})
      case ${LD_LIBRARY_PATH-} in
        /dev/null) unset LD_LIBRARY_PATH ;;
        /dev/null:*) LD_LIBRARY_PATH=${LD_LIBRARY_PATH#*:} ;;
        *:/dev/null) LD_LIBRARY_PATH=${LD_LIBRARY_PATH%:*} ;;
      esac
      # Many profiles set PATH anew.
      if [[ :$PATH: != *:$HOME/.local/bin:* ]]; then PATH=$PATH:$HOME/.local/bin; fi
      # What the window sends for Option and Command with an arrow. Zsh knows none of it, and would type a part. With the
      # first `bindkey` it takes the keys of vi or emacs, by the EDITOR that the profile has named.
      local keymap known key widget
      for keymap in emacs viins main; do
        known=$(bindkey -M $keymap)
        for key widget in '^[[1;3D' backward-word '^[[1;3C' forward-word '^[[H' beginning-of-line '^[[F' end-of-line; do
          if [[ $known != *"\"$key\" "* ]]; then bindkey -M $keymap $key $widget; fi
        done
      done
    } 2>/dev/null
  }
  typeset -ga precmd_functions preexec_functions
  precmd_functions+=(__quilfen_profiled __quilfen_prompted)
  preexec_functions+=(__quilfen_started)
fi
