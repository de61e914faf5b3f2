/**
 * What can be wrong with a definition, in English, as agents and the command line get it. Pages have the same texts in
 * each language.
 */
export const DEFINITION_FAULTS = {
  tooLong: 'The definition is too long.',
  noYaml: 'Line {{line}} is no YAML: {{reason}}.',
  aliasInItself: 'An alias stands within its own anchor.',
  unreadable: 'This cannot be read: {{reason}}.',
  noDefinition: 'A definition begins with keys, such as "nodes:".',
  unknownVersion: 'The only version is 1.',
  unknownKey: 'There is no key "{{key}}" here.',
  noText: 'This must be a text.',
  noMapping: 'This maps names to values.',
  badName: 'Names have letters, digits, - and _.',
  noneOf: 'This is one of {{words}}.',
  badDuration: 'Write a number and its unit, such as "30s", "60m", "2h" or "14d".',
  otherFields: 'A schedule has five fields: minute, hour, day of month, month and day of week.',
  noSuchDay: 'There is no such day in any year.',
  noSchedule: 'This is no schedule: {{reason}}.',
  noSteps: 'A workflow needs at least one step.',
  tooManySteps: 'A workflow has at most {{most}} steps.',
  circle: 'These steps wait for each other: {{steps}}.',
  badStepName: 'The name of a step has letters, digits, - and _, and starts with a letter or digit.',
  noStep: 'A step has keys, such as "shell:".',
  unknownStep: 'There is no step "{{step}}".',
  twoFolders: 'A step works in a workspace or in another folder, not in both.',
  badFolder: 'Write the whole path, from / or ~/ on.',
  tooSlow: 'A step may take seven days at most.',
  badRetries: 'This is a whole number from 0 to {{most}}.',
  noTask: 'A step needs one of "agent", "shell" and "builtin".',
  severalTasks: 'A step does one thing, and this has several: {{kinds}}.',
  onlyForBuiltin: 'Only steps with "builtin" take this.',
  noAgent: 'An agent has keys, such as "prompt:".',
  noInstructions: 'The agent has no instructions yet.',
  badModel: 'This cannot be the id of a model.',
  unheldAntigravity: 'Antigravity cannot be held to "{{permission}}". Choose "full" or another agent.',
  noCommand: 'The command is missing.',
  badInterpreter: 'The interpreter is one program, without arguments.',
  nestedInput: 'An input is one text, which may hold references.',
  badReference: '{{reference}} names nothing. Write one of {{forms}}.',
  unknownInput: '{{reference}} is no input of this step.',
  unknownParameter: '{{reference}} is no parameter of this workflow.',
  unknownOutput: '{{reference}} is no step that this one waits for.',
  misplacedReference:
    '{{reference}} cannot stand in this place. Name the value under "inputs", and read it from the JSON file $QUILLFEN_INPUT.',
  evaluatedReference:
    'The value of {{reference}} could run as code in this place. Write "export NAME={{reference}}" before it, and let the program read the variable NAME.',
  unknownLanguage:
    '{{reference}} cannot stand in a script of {{program}}. Name the value under "inputs", and read it from the JSON file $QUILLFEN_INPUT.',
} as const

/**
 * Taken from the keys of the table, so a fault without a text does not compile, and a new one
 * needs nothing but its entry there.
 */
export type DefinitionFault = keyof typeof DEFINITION_FAULTS

/**
 * Keyed by the names between the braces. Numbers such as `most` have to be turned into text by the
 * caller.
 */
export type FaultValues = Record<string, string>

/**
 * The fault and its values go along with the finished English message, so that the same issue can
 * be worded in another language. The types do not tie a fault to its placeholders: whoever passes
 * `noStep` can leave out the values, but `unknownStep` needs `step`, or the message would read
 * "undefined" in its place.
 */
export function issueAt(path: string, fault: DefinitionFault, values: FaultValues = {}) {
  // One pass over the template, with a function as the replacement. Values therefore go in
  // literally, even with `$&` or with braces of their own, as a reference like `${{ inputs.a }}`
  // has. The `g` flag matters for texts that name a placeholder twice, such as
  // `evaluatedReference`. With `step` as "build", `unknownStep` gives: There is no step "build".
  const message = DEFINITION_FAULTS[fault].replace(/\{\{(\w+)\}\}/g, (_, name: string) => values[name]!)
  return { path, message, fault, values }
}
