import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { differing, useForm } from '../../ui/useForm'
import { type CoverageRow, coverageTitle } from '../InsurerBill'

export const showCoverageNumbersDialog = (row: CoverageRow) =>
  showDialog(close => <CoverageNumbersDialog row={row} close={close} />)

/** What was typed wrongly at the till: the insurer would refuse the sale. */
function CoverageNumbersDialog({ row, close }: { row: CoverageRow; close: () => void }) {
  const { id, voucherNumber, memberNumber, holderName } = row.coverage
  const opened = { voucherNumber, memberNumber, holderName }
  const { form, field } = useForm(opened)
  const { busy, error, submit } = useSubmission()
  const save = () =>
    submit(async () => {
      await host.insurerBills.correctNumbers(id, differing(form, opened))
      close()
    })
  return (
    <FormDialog
      title="Corriger les numéros"
      width={440}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="numbers-save"
    >
      <p className="wrap-anywhere">{coverageTitle(row)}</p>
      <OvTextField
        label="Numéro de bon"
        autoCapitalize="characters"
        scannable
        {...field('voucherNumber')}
        data-testid="numbers-voucher"
      />
      <OvTextField label="Matricule" autoCapitalize="characters" scannable {...field('memberNumber')} />
      <OvTextField label="Assuré principal" autoCapitalize="words" {...field('holderName')} />
    </FormDialog>
  )
}
