let last: Event | undefined

export const noteDeed = (event: Event) => {
  last = event
}

/** The last thing that the user did: a key, a press or an edit. */
export const lastDeed = () => last
