import { readMarkdown } from './read-markdown'

/** Answers first when it can begin, and then with what each text says. */
addEventListener('message', ({ data }: MessageEvent<string>) => postMessage(readMarkdown(data)))
postMessage('ready')
