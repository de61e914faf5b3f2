import { featureStore } from '../../model/state/feature-store'

/** Long enough for every screen reader to take it up, and short enough to be gone when somebody reads the page. */
const SPOKEN_MS = 10_000
/** Nobody hears more in that time. Of thousands, the window would stand still. */
const MOST_SPOKEN = 20

const agentNews = featureStore<{ news: readonly { id: string; text: string }[] }>(() => ({ news: [] }))

/** Lets a screen reader say what an agent has come to. */
export function speakAgentNews(text: string): void {
  const item = { id: crypto.randomUUID(), text }
  agentNews.setState(({ news }) => ({ news: [...news, item].slice(-MOST_SPOKEN) }))
  setTimeout(
    () => agentNews.setState(({ news }) => ({ news: news.filter(({ id }) => id !== item.id) })),
    SPOKEN_MS,
  )
}

/** It has to stand in the page before there is anything to say. */
export function SpokenAgentNews() {
  const news = agentNews.use(state => state.news)

  return (
    <div className="only-spoken agent-news" aria-live="polite">
      {news.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  )
}
