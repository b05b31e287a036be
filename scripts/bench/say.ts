/** What is being done, for whoever waits: beside the figures, which may go into a file. */
export const say = (work: string) => console.error(`${work}…`)
