import { Eye, EyeOff, Lock } from 'lucide-react'
import type { ComponentProps } from 'react'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvTextField } from '../../ui/OvTextField'

type Props = ComponentProps<typeof OvTextField> & {
  isShown: boolean
  /** What it hides, unless it is a password: "le code". */
  what?: string
  /** Gives the field the eye button that shows and hides the text. */
  onShow?: (isShown: boolean) => void
}

export function PasswordField({ isShown, onShow, what = 'le mot de passe', ...field }: Props) {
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
            label={`${isShown ? 'Masquer' : 'Afficher'} ${what}`}
            action={() => onShow(!isShown)}
          />
        )
      }
    />
  )
}
