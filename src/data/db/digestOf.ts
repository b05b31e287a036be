import { Secret } from './Secret'
import { sha256Hex } from './sha256Hex'

/** A password or PIN as it is stored. */
export const digestOf = (text: string) => new Secret(sha256Hex(text))
