/** For the field that a dialog is about: what is typed there is read across the counter. */
export const largeFigures = '[&_input]:h-16 [&_input]:figure-28 [&_input::placeholder]:text-[1em]'

/** The same where the hint is an example, which must not look like something typed. */
export const largeOnceTyped = '[&_input]:h-16 [&_input:not(:placeholder-shown)]:figure-28'
