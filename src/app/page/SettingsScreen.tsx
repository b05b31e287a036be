/*
 * Shows the settings as a list of sections with the chosen one beside or below it. SettingsScreen
 * filters the sections and holds the choice; both lists get the same props and report back through
 * choose. Both are always mounted, and the width of the container, not of the window, decides
 * which is seen: the column from 840px on, the chips below that.
 */
import clsx from 'clsx'
import { useState } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { SettingsHueScope } from '../../settings/page/SettingsHueScope'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { type SettingsSection, settingsSections } from './settingsSections'

export function SettingsScreen() {
  const permissions = usePermissionSet()
  // A section without a permission is open to everyone; a hidden one stays out whatever the user
  // may do.
  const sections = settingsSections.filter(
    ({ permission, isHidden }) => !isHidden && (!permission || permissions.allows(permission)),
  )
  // Undefined until the user chooses, which leaves the first section selected.
  const [chosen, choose] = useState<SettingsSection>()
  // The choice is looked up again among the visible sections on each render. If a permission goes
  // away while its section is open, the first one takes over. Comparing by identity works because
  // filter passes the same objects on. At least one section must be visible, as the title of the
  // selected one is read below.
  const selected = sections.find(section => section === chosen) ?? (sections[0] as SettingsSection)
  const list = { sections, selected, choose }
  // The title as key mounts the view anew for each section, so neither scroll position nor the
  // state of a Body carries over to the next. Titles therefore have to be unique.
  return (
    <OvPageScaffold title="Paramètres">
      <div className="@container h-full">
        <div className="flex h-full flex-col @min-[840px]:flex-row">
          <SettingsSectionNav {...list} />
          <SettingsSectionChips {...list} />
          <SettingsSectionView key={selected.title} section={selected} />
        </div>
      </div>
    </OvPageScaffold>
  )
}

/**
 * Shared by the column and the chips, so that the two can't differ in what they show as selected.
 */
interface SectionList {
  sections: SettingsSection[]
  selected: SettingsSection
  choose: (section: SettingsSection) => void
}

/** At the left, where there is room. */
function SettingsSectionNav({ sections, selected, choose }: SectionList) {
  return (
    <nav aria-label="Sections" className="hidden w-66 shrink-0 overflow-y-auto p-3 @min-[840px]:block">
      {sections.map(section => (
        <button
          key={section.title}
          type="button"
          aria-current={section === selected}
          onClick={() => choose(section)}
          className={clsx(
            'mb-1 flex min-h-10 w-full items-center gap-3 rounded-[14px] px-2.5 py-1 text-left touch:min-h-12',
            section === selected ? 'bg-surface font-bold text-strong shadow-raised' : 'font-medium hover:bg-wash',
          )}
        >
          <OvIconBadge icon={section.icon} hue={section.hue} size={30} solid={section === selected} />
          <span className="line-clamp-2">{section.title}</span>
        </button>
      ))}
    </nav>
  )
}

/** Across the top, where there is none at the left. */
function SettingsSectionChips({ sections, selected, choose }: SectionList) {
  return (
    <nav
      aria-label="Sections"
      className="flex shrink-0 gap-2 overflow-x-auto p-3 @min-[560px]:flex-wrap @min-[840px]:hidden"
    >
      {sections.map(section => (
        <OvFilterChip
          key={section.title}
          label={section.title}
          icon={section.icon}
          hue={section.hue}
          selected={section === selected}
          action={() => choose(section)}
        />
      ))}
    </nav>
  )
}

/**
 * Body is a component and gets no props; the hue reaches it through SettingsHueScope. This part
 * scrolls by itself while the list stays put.
 */
function SettingsSectionView({ section: { title, subtitle, icon, hue, Body } }: { section: SettingsSection }) {
  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-3 pt-3 pb-6">
      <div className="flex max-w-190 flex-col gap-5">
        <header className="flex items-center gap-3.5">
          <OvIconBadge icon={icon} hue={hue} size={44} />
          <div className="min-w-0">
            <h2 className="display-24">{title}</h2>
            <p className="text-secondary">{subtitle}</p>
          </div>
        </header>
        <SettingsHueScope value={hue}>
          <Body />
        </SettingsHueScope>
      </div>
    </div>
  )
}
