import { Eye, EyeOff, Lock } from 'lucide-react'
import type { ComponentProps } from 'react'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvTextField } from '../../ui/OvTextField'

type Props = ComponentProps<typeof OvTextField> & {
  isShown: boolean
  /** Gives the field the eye button that shows and hides the text. */
  onShow?: (isShown: boolean) => void
}

export function PasswordField({ isShown, onShow, ...field }: Props) {
  return (
    <OvTextField
      {...field}
      type={isShown ? 'text' : 'password'}
      icon={Lock}
      autoCapitalize="none"
      trailing={
        onShow && (
          <OvIconButton
            icon={isShown ? EyeOff : Eye}
            label={isShown ? 'Masquer le mot de passe' : 'Afficher le mot de passe'}
            action={() => onShow(!isShown)}
          />
        )
      }
    />
  )
}
