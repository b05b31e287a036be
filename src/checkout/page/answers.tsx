/*
 * Puts the host's open questions to the user until the cart can be paid. `answerQuestions` asks
 * the host for one question at a time, looks up its handler in `answers` by `kind`, and asks again
 * after each true. A false, or the same question twice running, ends the loop and hands that
 * question to the caller. Handlers may leave traces for the next round: an accepted credit risk on
 * the tender, a dispensing authorization through `setDispensingAuthorization`.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import type { Cart } from '../../cart/Cart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { loadPromotions, setDispensingAuthorization, useCart } from '../../cart/page/useCart'
import { resolvePendingReviews } from '../../catalog/page/resolvePendingReviews'
import { showPackStockIssues } from '../../catalog/page/showPackStockIssues'
import { confirmRiskyCredit } from '../../customers/page/confirmRiskyCredit'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { askRenewalTimes } from '../../pharmacy/page/askRenewalTimes'
import { checkAllergies } from '../../pharmacy/page/checkAllergies'
import { openPrescriptionDialog } from '../../pharmacy/page/openPrescriptionDialog'
import { showNarcoticsStockIssues } from '../../pharmacy/page/showNarcoticsStockIssues'
import { showExpiredLotIssues } from '../../stock/page/showExpiredLotIssues'
import { showAppSnack } from '../../ui/showAppSnack'
import { showMonnaiePaymentDialog } from '../../vouchers/page/showMonnaiePaymentDialog'
import type { Question } from '../Question'
import type { Tender } from '../Tender'

type Answers = {
  [Kind in Question['kind']]: (
    question: Extract<Question, { kind: Kind }>,
    cart: Cart,
    tender?: Tender,
  ) => Promise<boolean>
}

const movedFigures = { total: 'Le montant', insurerShare: "La part de l'assurance", creditNote: "L'avoir du client" }

/** How each question is put to the user. True goes on; false stops, and the dialog has said why. */
const answers: Answers = {
  async figures({ moved }) {
    // All three finish before the message appears. If one fails, no message is shown and the error
    // goes to whoever called `answerQuestions`.
    await Promise.all([loadPromotions(), readAgain('contracts'), saveActiveDiningOrder()])
    showAppSnack(`${movedFigures[moved]} a changé : vérifiez le montant à payer.`, { error: true })
    return false
  },
  // The question's own key wins; the cart's key serves only when it brings none.
  right: ({ right, action, amount, key }, cart) => requirePermission(right, action, key ?? cart.key, amount),
  async credit({ reasons }, _, tender) {
    const isAccepted = await confirmRiskyCredit(reasons)
    // Written on the caller's own tender, which the next `openQuestion` receives, so the
    // acceptance travels with it. Reasons "a" and "b" become "a b".
    if (isAccepted && tender) tender.acceptedCredit = reasons.join(' ')
    return isAccepted
  },
  reviews: ({ productIds }) => resolvePendingReviews(productIds),
  expiredLots: ({ issues }) => stopAfter(showExpiredLotIssues(issues)),
  packStock: ({ texts }) => stopAfter(showPackStockIssues(texts)),
  narcoticsStock: ({ texts }) => stopAfter(showNarcoticsStockIssues(texts)),
  allergies: checkAllergies,
  prescription: ({ schedules, isRenewalSpent }) => openPrescriptionDialog(new Map(schedules), isRenewalSpent),
  renewals: ({ productName, most }) => askRenewalTimes(productName, most),
  async dispensing({ right, action, authorization }, { key }) {
    const isAuthorised = await requirePermission(right, action, key)
    // Stored only once the permission is given, and before the loop reads the cart again for the
    // next question.
    if (isAuthorised) setDispensingAuthorization(authorization)
    return isAuthorised
  },
  voucherPayment: ({ amount }, { key }) => showMonnaiePaymentDialog(key, amount),
}

/**
 * For notices that leave nothing to decide: closing one counts as a no, so the payment stops.
 */
const stopAfter = (notice: Promise<void>) => notice.then(() => false)

/**
 * Asks what has to be known before the cart can be paid, one thing after the other. Gives the question that stopped it;
 * none when nothing is left, and the tender then says which risk was accepted.
 */
export async function answerQuestions(tender?: Tender): Promise<Question | undefined> {
  // The cart is read afresh in each round, since an answer may have changed it. Only the last
  // question is remembered: A, B, A asks A twice, while A, A stops at the second.
  for (let before = ''; ; ) {
    const cart = useCart.getState()
    const question = await host.sales.openQuestion(cart, tender)
    if (!question) return undefined
    const text = JSON.stringify(question)
    // Answered, and asked all the same: there is no point in going on.
    if (text === before) return question
    before = text
    const answer = answers[question.kind] as (question: Question, cart: Cart, tender?: Tender) => Promise<boolean>
    if (!(await answer(question, cart, tender))) return question
  }
}
