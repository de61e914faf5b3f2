import type { en } from './en'

/** Names a text by its place in the catalog, without the ending that a plural form has there. */
export type TextKey = KeyIn<typeof en>

type KeyIn<Group> = {
  [Name in keyof Group & string]: Group[Name] extends string
    ? WithoutForm<Name>
    : `${Name}.${KeyIn<Group[Name]>}`
}[keyof Group & string]

type WithoutForm<Name extends string> = Name extends `${infer Base}_${'one' | 'other'}` ? Base : Name

/** Whatever a text may need: numbers that it writes out, names, texts that were looked up before. */
export interface TextValues {
  readonly count?: number
  readonly [placeholder: string]: string | number | undefined
}

/**
 * What has to be handed over with a key: a value for each `{{placeholder}}` and the count of a plural text.
 * A key that is only known when the program runs takes any values.
 */
export type ValuesFor<Key extends TextKey> = TextKey extends Key
  ? [values?: TextValues]
  : [PlaceholderIn<TextOf<Key>>] extends [never]
    ? [values?: TextValues]
    : [
        values: {
          readonly [Placeholder in PlaceholderIn<TextOf<Key>> as NameOf<Placeholder>]: ValueOf<Placeholder>
        },
      ]

// A plural text takes its count even where it does not show it.
type TextOf<Key extends string, Group = typeof en> = Key extends `${infer Name}.${infer Rest}`
  ? TextOf<Rest, Group[Name & keyof Group]>
  : Key extends keyof Group
    ? Group[Key]
    : '{{count}}' | Group[`${Key}_other` & keyof Group]

type PlaceholderIn<Text> = Text extends `${string}{{${infer Placeholder}}}${infer Rest}`
  ? Placeholder | PlaceholderIn<Rest>
  : never

type NameOf<Placeholder extends string> = Placeholder extends `${infer Name}, number` ? Name : Placeholder

type ValueOf<Placeholder extends string> = Placeholder extends 'count' | `${string}, number`
  ? number
  : string | number
