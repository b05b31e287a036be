import { host, type Recording } from './host'
import { linkIsOpen } from './openLink'

/** For a question that nobody can go on without: asked again whenever the link was lost. */
export async function untilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask()
  } catch (error) {
    if ((error as Error).name !== 'LinkLost') throw error
    await linkIsOpen()
    return untilAnswered(ask)
  }
}

/**
 * For money that changes hands: whoever was told to try again would do so in another form, and record it twice. The
 * answer that was lost is read once the host is back; what it hadn't heard of stays undone.
 */
export async function recordHeard<Answer>({ key }: Recording, record: () => Promise<Answer>): Promise<Answer> {
  try {
    return await record()
  } catch (error) {
    if ((error as Error).name !== 'LinkLost') throw error
    const recorded = await untilAnswered(() => host.recordedAnswers.find(key))
    if (!recorded) throw error
    return recorded.answer as Answer
  }
}
