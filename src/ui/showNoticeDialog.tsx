import type { ReactNode } from 'react'
import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

interface Notice {
  title: string
  /** Stands above the title: usually an `OvIconBadge`. */
  icon: ReactNode
  /** Several are told one under the other. */
  texts: string[]
  /** Below them, muted: what can be done about it. */
  advice?: string
  /** Of its button. */
  'data-testid'?: string
}

/** Says why something can't be done, until it has been read. */
export function showNoticeDialog({ title, icon, texts, advice, ...rest }: Notice): Promise<void> {
  return showDialog(close => (
    <OvDialog
      title={title}
      icon={icon}
      width={420}
      onClose={close}
      actions={<OvButton label="Compris" action={close} autofocus {...rest} />}
    >
      <div className="flex flex-col gap-3 wrap-anywhere">
        {texts.map(text => (
          <p key={text}>{text}</p>
        ))}
        {advice && <p className="body-13 text-muted">{advice}</p>}
      </div>
    </OvDialog>
  ))
}
