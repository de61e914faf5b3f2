# Fish reads this after all of the profile.
function __quilfen_prompted --on-event fish_prompt
    set -l code $status
    set -l jobs (builtin jobs -g)
    builtin printf '\e]133;D;%s;%s;%s\a' "$QUILFEN_PANE_KEY" $code "$jobs"
end
function __quilfen_started --on-event fish_preexec
    set -l line (builtin string replace -ra '[[:cntrl:]]' ' ' -- $argv)
    builtin printf '\e]133;C;%s;%s\a' "$QUILFEN_PANE_KEY" "$line"
end
