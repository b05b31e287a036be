/** What the host can say has changed. A page reads again every query whose key begins with the topic. */
export type Topic =
  | 'activity'
  | 'categories'
  | 'catalogue'
  | 'inventories'
  | 'lots'
  | 'missing'
  | 'preferences'
  | 'reviews'
  | 'rights'
  | 'session'
  | 'settings'
  | 'users'
