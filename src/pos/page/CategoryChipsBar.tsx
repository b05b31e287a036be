/*
 * Offers one chip for each category, led by one for all of them, and a button that switches
 * between cards and list. The choice belongs to the parent: a chip only reports an id, and the new
 * selection comes back as a prop. The view setting is shared through the appearance settings,
 * which the catalogue reads too.
 */
import { LayoutGrid, List, Rows3 } from 'lucide-react'
import { memo } from 'react'
import { hueForColorHex } from '../../catalog/hueForColorHex'
import { guessCategoryStyle } from '../../catalog/page/guessCategoryStyle'
import { useCategories } from '../../catalog/page/useCatalogue'
import { togglePosView, usePosView } from '../../settings/page/appearance'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconButton } from '../../ui/OvIconButton'

interface CategoryChipsBarProps {
  /**
   * Null stands for all categories. Pressing the selected category again also reports null, so a
   * second press takes the filter off.
   */
  categoryId: number | null
  choose: (id: number | null) => void
}

export const CategoryChipsBar = memo(function CategoryChipsBar({ categoryId, choose }: CategoryChipsBarProps) {
  // The button shows the view it leads to, not the current one: in the list it offers the cards.
  const isList = usePosView() === 'list'
  return (
    <div className="flex items-center gap-2">
      <div
        role="toolbar"
        aria-label="Catégories"
        onKeyDown={moveWithArrows}
        className="-my-1 flex min-w-0 flex-1 gap-2 overflow-x-auto py-1 [scrollbar-width:none]"
      >
        <OvFilterChip
          label="Tous"
          icon={LayoutGrid}
          selected={categoryId === null}
          strong
          action={() => choose(null)}
        />
        {useCategories().map(({ id, name, color }) => (
          <OvFilterChip
            key={id}
            label={name}
            hue={hueForColorHex(color)}
            icon={guessCategoryStyle(name)}
            selected={id === categoryId}
            action={() => choose(id === categoryId ? null : id)}
          />
        ))}
      </div>
      <OvIconButton
        icon={isList ? Rows3 : List}
        label={isList ? 'Afficher en cartes' : 'Afficher en liste'}
        bordered
        action={togglePosView}
        data-testid="pos-view"
      />
    </div>
  )
})
