import type { Topic } from '../../link/topics'

/** What every list and figure of the insurers' bills shows. */
export const insuranceTopics: Topic[] = ['coverages', 'insurerBills', 'insurers', 'sales']
