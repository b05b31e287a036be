/*
 * Links a request noted by hand to an article of the catalogue. The dialog keeps the picked
 * product in its own state and hands back just its id when it closes; the caller then stores the
 * choice. Closing without an id stores nothing, so the request stays as it was.
 */
import { useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { ProductSuggestField } from '../../catalog/page/ProductSuggestField'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { formatQuantity } from '../../common/format'
import type { MissingRequest } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { showDialog } from '../../ui/showDialog'

/** Asks which article of the catalogue was meant by what has been noted by hand. */
export async function chooseRequestedArticle({ id, label }: MissingRequest): Promise<void> {
  const productId = await showDialog<number>(close => <ArticleDialog label={label} close={close} />)
  // Compared with undefined rather than tested for truth, so that no number is mistaken for a
  // cancelled dialog.
  if (productId !== undefined) await host.missing.chooseArticle(id, productId)
}

interface ArticleDialogProps {
  label: string
  /**
   * Without an id, nothing was chosen.
   */
  close: (productId?: number) => void
}

/**
 * Picking a suggestion doesn't close the dialog: it shows the name beside the noted label, to be
 * compared first. Another pick replaces it.
 */
function ArticleDialog({ label, close }: ArticleDialogProps) {
  // Undefined until the first pick, and so is the action of the confirming button, which therefore
  // has nothing to do before then. The whole product is kept because its name is shown and its id
  // is answered.
  const [chosen, setChosen] = useState<ProductBundle['product']>()
  return (
    <OvDialog
      title="Choisir l'article"
      width={440}
      onClose={close}
      persistent
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={() => close()} />
          <OvButton label="Choisir" action={chosen && (() => close(chosen.id))} data-testid="missing-chosen" />
        </>
      }
    >
      <p className="wrap-anywhere">Demandé : {label}</p>
      <p className="mb-4 wrap-anywhere">
        Article : {chosen ? <strong className="text-strong">{chosen.name}</strong> : 'à chercher ci-dessous'}
      </p>
      <ProductSuggestField
        products={useCatalogue(({ byName }) => byName)}
        detailOf={({ product, stockQuantity }) => `${product.sku}  ·  stock ${formatQuantity(stockQuantity)}`}
        hint="Nom, référence ou code-barres"
        onPick={({ product }) => setChosen(product)}
        autoFocus
        data-testid="missing-article-search"
      />
    </OvDialog>
  )
}
