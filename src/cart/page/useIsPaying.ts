import { create } from 'zustand'

/** True from "Payer" until the payment closes: the lines stand still, since somebody is paying for them. */
export const useIsPaying = create(() => false)
