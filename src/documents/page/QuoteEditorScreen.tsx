/*
 * Edits a quote as two layers: the stored quote, and the user's changes laid over it and kept as a
 * draft. Buttons hand an action to runAction, which saves the changes, reads the quote again and
 * then passes its id to the action. Several checks can stop a save, in this order: unread fields,
 * validation, permission for a new discount, consent to replace lines. A quote that is final is
 * shown as stored, and runAction then skips the saving.
 */
import { useQuery } from '@tanstack/react-query'
import { Ellipsis, FileText, MessageCircle, Printer, ShoppingCart } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { useDraft, useDraftChanges } from '../../auth/page/useDraft'
import { startOfDay } from '../../common/days'
import { formatMoney } from '../../common/format'
import { showWhatsAppSendDialog } from '../../customers/page/showWhatsAppSendDialog'
import { host, startRecording } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { nameInAddress, useIdParameter, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMenu } from '../../ui/OvMenu'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showUnread } from '../../ui/showUnread'
import { changesAfter, isSame } from '../../ui/useForm'
import { canBeSold, isFinal, type QuoteDetails, QuoteStatus, quoteWhatsAppText, validateDraft } from '../Quote'
import { convertQuoteToSale } from './convertQuoteToSale'
import { QuoteFormBody } from './QuoteFormBody'
import { QuoteStatusBadge } from './QuoteStatusBadge'
import { buildDraft, draftChanges, openedForm, type QuoteEditorLine, type QuoteForm, readLine } from './quoteForm'

/** Of what is said of the quote, only the last counts. */
const about = 'quote'

const quoteKey = (id?: number) => [['quotes', 'customers'], id] as const

/** Writes a new quote or, with an id in the address, goes on with one. */
export function QuoteEditorScreen() {
  const editor = useQuoteEditor()
  const { place, details, form, change, isLocked, isMissing, unread, busy, runAction } = editor
  const quote = details?.quote

  // The status goes through runAction, so other changes are saved before it. On cancelling they
  // aren't, and the reload afterwards clears them.
  async function applyStatus(status: 'accepted' | 'refused' | 'cancelled') {
    const set = async (id: number) => {
      await host.quotes.setStatus(id, status)
      await editor.reload(id)
      showAppSnack(`Devis : ${QuoteStatus[status].message}`, { about })
    }
    // Whoever gives a quote up doesn't mind its last changes.
    await (status === 'cancelled' && quote ? runAction(() => set(quote.id), false) : runAction(set))
  }

  // Also handed to the form body, so it checks busy and isLocked itself instead of relying on the
  // button. The writing is done by runAction; the action passed to it just tells the user.
  const save = () => {
    if (!busy && !isLocked) runAction(async () => showAppSnack('Devis enregistré', { about }))
  }

  return (
    <OvPageScaffold
      title={quote ? `Devis ${quote.reference}` : unread || isMissing ? 'Devis' : 'Nouveau devis'}
      backRoute="/quotes"
      actions={
        quote && (
          <>
            <QuoteStatusBadge quote={quote} large />
            {(!isLocked || canBeSold(quote)) && (
              <OvMenu
                trigger={<OvIconButton icon={Ellipsis} label="Statut" data-testid="quote-status" />}
                entries={[
                  { label: 'Marquer accepté', action: () => applyStatus('accepted') },
                  { label: 'Marquer refusé', action: () => applyStatus('refused') },
                  { label: 'Annuler le devis', action: () => applyStatus('cancelled'), danger: true },
                ]}
              />
            )}
          </>
        )
      }
    >
      {unread ? (
        <OvLoaded query={unread} failure="Impossible de charger le devis">
          {() => null}
        </OvLoaded>
      ) : isMissing ? (
        <OvEmptyState pattern="centre" title="Devis introuvable" />
      ) : (
        <QuoteFormBody place={place} details={details} save={save} form={form} change={change} isLocked={isLocked}>
          {!isLocked && (
            <OvButton
              label={quote ? 'Enregistrer' : 'Enregistrer le devis'}
              variant="secondary"
              disabled={busy}
              shortcut="Ctrl+Entrée"
              action={save}
              data-testid="quote-save"
            />
          )}
          <QuoteActions editor={{ details, form, busy, runAction }} />
        </QuoteFormBody>
      )}
    </OvPageScaffold>
  )
}

type Editor = Pick<ReturnType<typeof useQuoteEditor>, 'details' | 'form' | 'busy' | 'runAction'>

/** What a quote is written for. Each saves it first. */
function QuoteActions({ editor: { details, form, busy, runAction } }: { editor: Editor }) {
  // Gives no handler when the quote has no lines or something is running. On a locked quote
  // runAction goes straight to the action.
  const act = (action: (id: number) => Promise<void>) =>
    form.lines.length > 0 && !busy ? () => runAction(action) : undefined

  // The quote is marked as sent after the printing has gone through, so a failed print doesn't
  // mark it. Errors are caught here and don't reach runAction.
  const print = (kind: 'quote' | 'proforma') => async (id: number) => {
    try {
      await printPdfA4(await host.quotes.draw(id, kind))
      await host.quotes.markSent(id)
    } catch (error) {
      showAppSnack(`Devis impossible : ${(error as Error).message}`, { error: true })
    }
  }

  return (
    <>
      <OvButton
        label="PDF devis"
        icon={Printer}
        variant="secondary"
        action={act(print('quote'))}
        data-testid="quote-pdf"
      />
      <OvButton label="Facture proforma" icon={FileText} variant="secondary" action={act(print('proforma'))} />
      <OvButton label="WhatsApp" icon={MessageCircle} variant="secondary" action={act(sendByWhatsApp)} />
      {(!details || canBeSold(details.quote)) && (
        <OvButton
          label="Transformer en vente"
          icon={ShoppingCart}
          action={act(convertQuoteToSale)}
          data-testid="quote-convert"
        />
      )}
    </>
  )
}

/**
 * Reads the quote from the host instead of using the one on screen, so that the message holds what
 * runAction has just saved. If the dialog reports that nothing was sent, the quote isn't marked.
 */
async function sendByWhatsApp(id: number): Promise<void> {
  const [details, shop] = await Promise.all([host.quotes.loadQuote(id), host.shop.loadDocumentHeader()])
  if (!details) return
  const isSent = await showWhatsAppSendDialog({
    title: `Devis ${details.quote.reference} par WhatsApp`,
    message: quoteWhatsAppText(details, shop.name),
    customer: details.customer ?? undefined,
  })
  if (isSent) await host.quotes.markSent(id)
}

interface EnteredQuote {
  edits: Partial<QuoteForm>
  /** The lines from which the user has made others. */
  shownLines: QuoteEditorLine[]
}

/** The stored quote, and over it what the user has changed. */
function useQuoteEditor() {
  const routeId = useRouteId()
  const writtenId = useIdParameter('quote')
  // Starts from either address, /quotes/12 or /quotes/new?quote=12, and is undefined until a new
  // quote is first saved.
  const [savedId, setSavedId] = useState(routeId ?? writtenId)
  const kept = useDraft<EnteredQuote>(`/quotes/${savedId ?? 'new'}`)
  // A new quote keeps its page once it has been saved: `/quotes/new?quote=12`.
  useEffect(() => {
    if (savedId !== routeId) nameInAddress('quote', savedId as number)
  }, [savedId, routeId])
  const [edits, setEdits] = useState(kept.entered?.edits ?? {})
  const [busy, setBusy] = useState(false)
  const saved = useQuery({
    queryKey: quoteKey(savedId),
    queryFn: () => host.quotes.loadQuote(savedId as number),
    enabled: savedId !== undefined,
  })
  // Null from the host means that there is no such quote, undefined that it hasn't been read. Both
  // become undefined here, so unread and isMissing look at saved.data instead.
  const details = saved.data ?? undefined
  const validity = useUsualValidity(routeId === undefined)
  const opened = useMemo(
    () => ({ ...openedForm(details), ...(details ? {} : { validUntil: validity }) }),
    [details, validity],
  )
  const isLocked = details !== undefined && isFinal(details.quote)
  // Another window may have sold it meanwhile: then it is as it was sold.
  const form: QuoteForm = { ...opened, ...(isLocked ? {} : edits) }
  // The stored lines on which the user's own are based. They follow each reading until lines are
  // edited, then stay put, so mayReplaceLines can tell whether others have been saved since. A
  // kept draft brings its own along.
  const shownLines = useRef(kept.entered?.shownLines ?? opened.lines)
  if (!edits.lines) shownLines.current = opened.lines

  const place = useRef<HTMLDivElement>(null)
  const isChanged = !isLocked && Object.keys(edits).length > 0
  useDraftChanges(kept, isChanged && { edits, shownLines: shownLines.current }, busy)

  // Puts the saved quote into the query cache, so details change without waiting for another
  // fetch. The id is set even if reading fails; otherwise the next save would write a second
  // quote.
  async function reload(id: number) {
    try {
      queries.setQueryData<QuoteDetails | null>(quoteKey(id), await host.quotes.loadQuote(id))
    } finally {
      // It is saved, even when it can't be read now; what was typed meanwhile is not.
      setSavedId(id)
      // edits is the object from the render in which the action began. Typing in the meantime
      // makes a new one, which is kept whole.
      setEdits(now => (now === edits ? {} : now))
    }
  }

  /** The id; none when the quote can't be saved as it is, which the user has been told. */
  async function save(): Promise<number | undefined> {
    if (showUnread(place.current)) return undefined
    const draft = buildDraft(form)
    const problem = validateDraft(draft)
    if (problem) return void showAppSnack(problem, { error: true, about })
    // A stored quote is sent its differences from how it was opened, a new one the whole draft.
    const changes = details ? draftChanges(form, opened) : draft
    // Changes that are written twice are there once. A quote isn't.
    const recording = details ? startRecording() : kept.recording
    // The discount has to be known first, as the question names its amount. Permission is asked
    // for under the recording's key, and the save then goes out with that same recording.
    const discount = await host.quotes.newDiscount(savedId, changes)
    const action = `Remise de ${formatMoney(discount)} sur un devis`
    if (discount > 0 && !(await requirePermission('pos.discount', action, recording.key))) return undefined
    if (details && changes.lines && !(await mayReplaceLines(details.quote.id, shownLines.current))) return undefined
    const id = await recording.quotes.save(savedId, changes)
    await reload(id)
    return id
  }

  /** One at a time, on the quote as it is shown. */
  async function runAction(action: (id: number) => Promise<void>, savesFirst = !isLocked) {
    // Errors from saving and from the action are both caught below, so busy is lifted after a
    // failure, too. When save gives no id, the action is left out.
    setBusy(true)
    try {
      const id = savesFirst ? await save() : savedId
      if (id !== undefined) await action(id)
    } catch (error) {
      showFailure(error)
    }
    setBusy(false)
  }

  return {
    place,
    details,
    form,
    change: (edit: Partial<QuoteForm>) => setEdits(edits => changesAfter(edit, edits, opened)),
    isLocked,
    /** A quote that could not be read must not be written over. */
    unread: savedId !== undefined && saved.data === undefined ? saved : undefined,
    isMissing: saved.data === null,
    busy,
    reload,
    runAction,
  }
}

/** Asks before lines go that somebody else has saved since these were shown. */
async function mayReplaceLines(id: number, shown: QuoteEditorLine[]): Promise<boolean> {
  // Compares what is stored now with what the user started from, not with the user's own lines. If
  // the page showed two lines and a colleague has added a third, the user is asked; if the quote
  // is gone, there is no question.
  const stored = await host.quotes.loadQuote(id)
  if (!stored || isSame(openedForm(stored).lines.map(readLine), shown.map(readLine))) return true
  return showConfirmDialog({
    title: 'Remplacer les lignes du devis ?',
    message: `Elles ont été modifiées entre-temps : le devis enregistré est de ${formatMoney(stored.quote.total)}. Les vôtres les remplaceront.`,
    confirm: 'Remplacer',
    danger: true,
  })
}

/** Until when a new quote holds. */
function useUsualValidity(isNew: boolean): Date | undefined {
  // Counted from the day the settings were read: read on 3 March with 30 days, it is the start of
  // 2 April. It is undefined until they arrive, and a quote opened by its id doesn't fetch them.
  const { data, dataUpdatedAt } = useQuery({
    queryKey: [['settings'], 'shopInfo'],
    queryFn: () => host.shop.loadShopInfo(),
    enabled: isNew,
  })
  // Read again at midnight.
  return useMemo(() => data && startOfDay(new Date(dataUpdatedAt), data.quoteValidityDays), [data, dataUpdatedAt])
}
