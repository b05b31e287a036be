/** What a customer is asked to pay through the service. */
export interface MonnaiePaymentRequest {
  code: string
  /** In whole francs. */
  amount: number
  /** Where it is paid: what the code on the screen says. */
  link: string
  triesLeft: number
}

/** After the customer's confirmation code was typed. */
export interface CodeAnswer {
  isPaid: boolean
  triesLeft: number
}

export const codeLength = 6
