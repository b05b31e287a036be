/** The short tap that a finger feels, on tablets that give one. */
export const hapticLightImpact = () => navigator.vibrate?.(10)
