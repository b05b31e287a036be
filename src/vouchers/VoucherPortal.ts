/** What the change-voucher service has agreed upon with the maker's customers. The README names these settings. */
export interface VoucherPortal {
  /** The shop's account; empty: it has none, and no change vouchers. */
  accountKey: string
  /** The header of a request that carries it. */
  accountHeader: string
  /** Stand before what is hashed, so that nothing hashed for one purpose serves another. */
  keyLabel: string
  codeLabel: string
  /** Where customers' telephones lead, unless the service says otherwise. */
  linkSite: string
  /** The page where the owner accepts the conditions and authorises tills. */
  clientArea: string
}
