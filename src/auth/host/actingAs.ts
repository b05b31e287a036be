import { runForPage } from '../../link/host/pages'

/** For tests: does the work as a call from a page where this user is signed in. */
export const actingAs = <T>(userId: number, work: () => T): T => runForPage({ id: 'test', userId }, work)
