/** The place of the keys in a definition, which new ones are put by. */
export const TOP_LEVEL_ORDER = [
  'version',
  'name',
  'description',
  'schedule',
  'catchup',
  'shell_env',
  'retention',
  'params',
  'nodes',
] as const

/**
 * The commented lines mean nothing to YAML, so a new workflow has no schedule until someone takes
 * the # away. The backslash before `${{` keeps the reference as text, which the template literal
 * would otherwise try to evaluate.
 */
export const NEW_WORKFLOW_TEMPLATE = `version: 1
description: Describe what this workflow does
# schedule: "0 10 * * *"   # server local time; enable it after a successful manual run
# catchup: latest           # latest | none | all — missed schedules after downtime
nodes:
  collect:
    shell: |
      echo '{"message": "hello"}' > "$QUILLFEN_OUTPUT"
  summarize:
    needs: collect
    agent:
      provider: claude
      permission: read-only
      prompt: |
        Summarize this in one sentence and answer as JSON {"summary": "..."}:
        \${{ inputs.collect }}
`
