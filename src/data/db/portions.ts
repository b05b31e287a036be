/** What a page reads of a long list before all the rest: more than any window shows. */
export const firstScreen = 60

/** What it reads in one go after that: few enough that a sale never waits for them. */
export const portion = 2000
