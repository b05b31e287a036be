/** Where whoever has signed in begins: selling takes an open till. */
export const startPage = ({ openSession }: { openSession?: object }) => (openSession ? '/pos' : '/cash-register/open')
