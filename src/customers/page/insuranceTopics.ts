import type { Topic } from '../../link/topics'

/** What every list and figure of the insurers' bills shows. A sale that is cancelled changes its coverages too. */
export const insuranceTopics: Topic[] = ['coverages', 'insurerBills', 'insurers']
