/** What the portal sends is booked in the name of the first account, the owner's. */
export const portalUserId = 1
