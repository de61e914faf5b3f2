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
  # What the window sends for Option and Command with an arrow. Zsh knows none of it, and would type a part.
  () {
    local keymap
    for keymap in emacs viins; do
      bindkey -M $keymap '\e[1;3D' backward-word '\e[1;3C' forward-word
      bindkey -M $keymap '\e[H' beginning-of-line '\e[F' end-of-line
    done
  }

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
    precmd_functions=(${precmd_functions[@]:#__quilfen_profiled})
    case ${LD_LIBRARY_PATH-} in
      /dev/null) unset LD_LIBRARY_PATH ;;
      /dev/null:*) LD_LIBRARY_PATH=${LD_LIBRARY_PATH#*:} ;;
      *:/dev/null) LD_LIBRARY_PATH=${LD_LIBRARY_PATH%:*} ;;
    esac
    # Many profiles set PATH anew.
    if [[ :$PATH: != *:$HOME/.local/bin:* ]]; then PATH=$PATH:$HOME/.local/bin; fi
  } 2>/dev/null
  typeset -ga precmd_functions preexec_functions
  precmd_functions+=(__quilfen_profiled __quilfen_prompted)
  preexec_functions+=(__quilfen_started)
fi
