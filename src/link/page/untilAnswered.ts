import { linkIsOpen } from './openLink'

/**
 * For money that changes hands under a `Recording`: sent again once the host is back, until there is an answer. Whoever
 * was told to try again would do so in another form, and record it twice.
 */
export async function untilAnswered<Answer>(record: () => Promise<Answer>): Promise<Answer> {
  try {
    return await record()
  } catch (error) {
    if ((error as Error).name !== 'LinkLost') throw error
    await linkIsOpen()
    return untilAnswered(record)
  }
}
