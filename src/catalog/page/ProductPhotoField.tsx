/*
 * Shows the photo of a product with the buttons to choose, take or remove it. It keeps no state of
 * its own: the address, the picking state and the callbacks all come in as props. While a photo is
 * being picked, a spinner replaces the picture and the buttons are disabled together, so that no
 * second pick or removal crosses the one under way.
 */
import { Camera, Image, ImageUp } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvSpinner } from '../../ui/OvSpinner'
import { ProductPhoto } from './ProductThumbnail'
import type { PhotoPicking } from './useProductPhoto'

interface ProductPhotoFieldProps extends PhotoPicking {
  /** Where it is shown from. */
  photo: string | null
  /**
   * Offered only while there is a photo to remove.
   */
  removeProductPhoto: () => void
}

export function ProductPhotoField({ photo, isPicking, pickProductPhoto, removeProductPhoto }: ProductPhotoFieldProps) {
  // The picture is itself a button that opens the file choice, for the mouse and for touch. It is
  // left out of the tab order because the button beside it does the same, and keyboard users would
  // otherwise stop twice. Without a photo an icon fills the frame and the labels speak of choosing
  // instead of changing.
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <button
        type="button"
        tabIndex={-1}
        aria-label={photo ? 'Changer la photo' : 'Choisir une photo'}
        disabled={isPicking}
        onClick={() => pickProductPhoto('files')}
        className="grid size-28 shrink-0 place-items-center overflow-hidden rounded-card border border-card bg-fill text-muted enabled:hover:border-control-hovered"
      >
        {isPicking ? (
          <OvSpinner label="Photo en préparation" />
        ) : (
          <ProductPhoto address={photo} fallback={<Icon icon={Image} size={32} />} />
        )}
      </button>
      <div className="min-w-50 flex-1">
        <div className="font-semibold text-strong">Photo de l'article</div>
        <p className="body-12.5 text-secondary">Affichée sur la caisse. JPG ou PNG, redimensionnée automatiquement.</p>
        <div className="mt-2.5 flex flex-wrap gap-2">
          <OvButton
            label={photo ? 'Changer' : 'Choisir une photo'}
            icon={ImageUp}
            variant="secondary"
            size="small"
            disabled={isPicking}
            action={() => pickProductPhoto('files')}
          />
          <OvButton
            label="Prendre une photo"
            icon={Camera}
            variant="secondary"
            size="small"
            disabled={isPicking}
            action={() => pickProductPhoto('camera')}
          />
          {photo && (
            <OvButton
              label="Retirer"
              variant="dangerGhost"
              size="small"
              disabled={isPicking}
              action={removeProductPhoto}
            />
          )}
        </div>
      </div>
    </div>
  )
}
