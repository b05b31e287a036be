import { type ComponentType, createContext } from 'react'

/** What the pharmacy knows of the customer as a patient: the roof hands it in. */
export const PatientRecord = createContext<ComponentType<{ customerId: number }>>(() => null)
