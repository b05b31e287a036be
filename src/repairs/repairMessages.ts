/*
 * Writes the texts that tell a customer how a repair stands, each as one string with line breaks.
 * Both functions work from the job and the shop's name, and drop the amounts they have nothing to
 * say about. Nothing is sent or stored here.
 */
import { formatDate, formatMoney } from '../common/format'
import { balanceDue, customerNameOf, deviceLabel, type RepairJob, repairTotal, statusOf } from './RepairJob'

/** Tells the customer that the device has been taken in. */
export function repairDepositMessage(job: RepairJob, shopName: string): string {
  // An estimate of null or 0, an advance of 0 or a missing date takes its whole line away. The
  // bare '' stays, as the blank line before the closing words.
  const { reference, problem, estimatedPrice, depositAmount, promisedAt } = job.repair
  return [
    `*${shopName}*`,
    `Bonjour ${customerNameOf(job)},`,
    `Nous avons bien reçu votre ${deviceLabel(job)} pour réparation.`,
    `N° de dépôt : *${reference}*`,
    `Panne : ${problem}`,
    ...(estimatedPrice ? [`Prix estimé : ${formatMoney(estimatedPrice)}`] : []),
    ...(depositAmount > 0 ? [`Acompte versé : ${formatMoney(depositAmount)}`] : []),
    ...(promisedAt ? [`Prévu pour le ${formatDate(promisedAt)}`] : []),
    '',
    "Nous vous prévenons dès qu'il est prêt. Merci ! 🙏",
  ].join('\n')
}

/** Asks the customer to fetch the device, repaired or not. */
export function repairReadyMessage(job: RepairJob, shopName: string): string {
  // Every status but 'unrepairable' gets the good news, so the caller must pick the right moment.
  const { reference, diagnosis, depositAmount } = job.repair
  const total = repairTotal(job)
  const news =
    statusOf(job) === 'unrepairable'
      ? [
          `Malheureusement, votre ${deviceLabel(job)} (${reference}) ne peut pas être réparé.`,
          diagnosis ? `Diagnostic : ${diagnosis}` : '',
          'Vous pouvez venir le récupérer à la boutique.',
        ]
      : [
          `Bonne nouvelle : votre ${deviceLabel(job)} est *prêt* ! ✅`,
          `N° de dépôt : ${reference}`,
          ...(total > 0 ? [`Montant : ${formatMoney(total)}`] : []),
          ...(total > 0 && depositAmount > 0 ? [`Reste à payer : ${formatMoney(balanceDue(job))}`] : []),
          'Pensez à apporter votre bon de dépôt.',
        ]
  // Without a diagnosis, its '' leaves one blank line, which is kept. Three line breaks in a row,
  // which a typed diagnosis can bring, become two.
  return [`*${shopName}*`, `Bonjour ${customerNameOf(job)},`, ...news].join('\n').replaceAll('\n\n\n', '\n\n').trim()
}
