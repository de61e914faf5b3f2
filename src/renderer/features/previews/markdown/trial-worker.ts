import ReactMarkdown from 'react-markdown'
import remarkGfm from 'remark-gfm'

/** Answers first when it can begin, and again when it has read the text. */
addEventListener('message', ({ data }: MessageEvent<string>) => {
  ReactMarkdown({ children: data, remarkPlugins: [remarkGfm] })
  postMessage('read')
})
postMessage('ready')
