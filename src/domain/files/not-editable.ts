/** Why a file cannot be edited, in the words of the services. Pages know it again by them, to say it in their language. */
export const NOT_EDITABLE = {
  tooLargeToShow: 'This file is larger than 16 MiB and cannot be shown.',
  notText: 'This file is not text.',
  tooLargeToEdit: 'This file is larger than 15 MiB and cannot be edited.',
  notUtf8: 'This file is not valid UTF-8 and cannot be edited.',
  readOnly: 'This file is read-only.',
} as const
