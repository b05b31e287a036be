/*
 * Shows a callout while unused sample products or customers are left, with a button that removes
 * them. A query finds what can be removed; its result decides whether the callout appears, what
 * its title says and what the confirmation lists. Removal starts once the user has confirmed, and
 * a snack then tells how many products went.
 */
import { useQuery } from '@tanstack/react-query'
import { Sparkles, Trash2 } from 'lucide-react'
import { plural } from '../../common/format'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { showAppSnack } from '../../ui/showAppSnack'
import type { RemovableSampleData } from '../host/SampleDataRemover'
import { sampleCustomers, sampleProducts } from '../sampleData'

/** Offers to take the examples of a new till away, while some are left that were never used. */
export function SampleDataBanner() {
  const { data: removable } = useQuery({
    queryKey: [['catalogue', 'categories', 'customers'], 'sampleData'],
    queryFn: () => host.sampleData.findRemovable(),
  })
  const { busy, run } = useWork()
  // Nothing is shown while the query is loading or has no data. Sample categories alone don't
  // bring the banner up.
  if (!removable || removable.productIds.length + removable.customerIds.length === 0) return null

  async function remove() {
    // The snack counts what the host says it removed, which may differ from what the banner had
    // listed.
    const { productIds } = await host.sampleData.removeAll()
    showAppSnack(`${examples(productIds.length, 'produit')} retiré${plural(productIds.length)}`)
  }

  // At 0 there are only customers left, and the title speaks of them instead.
  const count = removable.productIds.length
  return (
    <OvCallout
      icon={Sparkles}
      title={
        count > 0
          ? `${examples(count, 'produit')} installé${plural(count)} avec Korvalo`
          : "Clients d'exemple installés avec Korvalo"
      }
      text={`${sampleProducts.COCA33}, ${sampleCustomers.CLI0001}… Retirez-les pour ne garder que vos articles.`}
      trailing={
        <OvButton
          label="Les retirer"
          icon={Trash2}
          variant="secondary"
          size="small"
          busy={busy}
          action={async () => (await confirmSampleRemoval(removable)) && run(remove)}
          data-testid="demo-remove"
        />
      }
      data-testid="demo-banner"
    />
  )
}

function confirmSampleRemoval({ productIds, customerIds, categoryIds }: RemovableSampleData): Promise<boolean> {
  // A kind with none left is dropped, as its text begins with "0". Counts of 12, 0 and 3 name
  // products and categories only; 10 begins with "1" and stays.
  const parts = [
    examples(productIds.length, 'produit'),
    examples(customerIds.length, 'client'),
    examples(categoryIds.length, 'catégorie'),
  ].filter(part => !part.startsWith('0'))
  return confirmRemoval({
    title: 'Retirer les exemples ?',
    message: `${parts.join(', ')} seront retirés de la caisse et de l'espace client. Seuls ceux qui n'ont jamais servi sont concernés.`,
    confirm: 'Retirer',
    'data-testid': 'demo-remove-confirm',
  })
}

const examples = (count: number, kind: string) => `${count} ${kind}${plural(count)} d'exemple`
