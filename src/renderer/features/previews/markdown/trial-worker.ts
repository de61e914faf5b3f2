import ReactMarkdown from 'react-markdown'
import { markdownPlugins } from '../../../kit/markdown/markdown-plugins'

/** Answers first when it can begin, and again when it has read the text. */
addEventListener('message', ({ data }: MessageEvent<string>) => {
  ReactMarkdown({ children: data, remarkPlugins: markdownPlugins })
  postMessage('read')
})
postMessage('ready')
