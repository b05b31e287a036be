/*
 * Shows a refusal in a tinted box whose alert role lets screen readers announce it as it appears;
 * the text is cut after two lines.
 */
import { CircleAlert } from 'lucide-react'
import { Icon } from '../../ui/Icon'

/** Why a sign-in or its set-up was refused. */
export function ErrorBox({ text }: { text: string }) {
  return (
    <div role="alert" className="flex items-center gap-2 rounded-[12px] bg-err-tint px-3 py-2 text-left text-err-ink">
      <Icon icon={CircleAlert} />
      <span className="line-clamp-2 text-balance body-12.5 leading-[1.35] font-semibold select-text">{text}</span>
    </div>
  )
}
