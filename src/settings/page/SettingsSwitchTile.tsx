import { useId } from 'react'
import { OvSwitch } from '../../ui/OvSwitch'
import { SettingsRow, type SettingsRowProps } from './SettingsRow'

type Props = SettingsRowProps & { value: boolean; onChange: (value: boolean) => void }

export function SettingsSwitchTile({ title, value, onChange, 'data-testid': testId, ...row }: Props) {
  const id = useId()
  return (
    <SettingsRow
      {...row}
      // The label covers the row, so that a press anywhere on it is one on the switch.
      title={
        <label htmlFor={id} className="after:absolute after:inset-0">
          {title}
        </label>
      }
      trailing={<OvSwitch id={id} data-testid={testId} checked={value} onChange={onChange} />}
    />
  )
}
