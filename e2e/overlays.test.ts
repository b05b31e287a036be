import type { Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { pressEnterTwice, pressTwice } from './pressTwice'
import { openUiPage } from './uiPage'

const ui = openUiPage()
let page: Page

beforeEach(async () => {
  page = await ui.newPage('#design')
})

// Its spinners keep the machine busy.
afterEach(() => page.close())

const button = (name: string) => page.getByRole('button', { name, exact: true })
const focused = () => page.evaluate(() => document.activeElement?.ariaLabel || document.activeElement?.textContent)

test('a dialog holds the focus and gives it back, also to the menu it was opened from', async () => {
  await button('Plus d’actions').press('Enter')
  await page.getByRole('menuitem', { name: 'Supprimer' }).press('Enter')
  const dialog = page.getByRole('dialog', { name: 'Supprimer la table 4 ?' })
  await dialog.waitFor()
  for (const name of ['Annuler', 'Supprimer', 'Annuler']) {
    await expect.poll(focused).toBe(name)
    await page.keyboard.press('Tab')
  }
  await page.locator('#root button').first().focus()
  await expect.poll(focused).toBe('Supprimer')
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  await expect.poll(focused).toBe('Plus d’actions')
})

test('Escape closes the last opened dialog only, a press outside none that holds typed text', async () => {
  await button('Formulaire').click()
  const form = page.getByRole('dialog', { name: 'Nouvel article' })
  await form.getByLabel('Nom *').fill('Zinc')
  const answer = page.evaluate(() => window.ui.showConfirmDialog({ title: 'Sûr ?', confirm: 'Oui' }))
  await page.getByRole('dialog', { name: 'Sûr ?' }).waitFor()
  await page.keyboard.press('Escape')
  expect(await answer).toBe(false)
  await page.mouse.click(5, 5)
  await expect.poll(() => form.getByLabel('Nom *').inputValue()).toBe('Zinc')
  await page.keyboard.press('Escape')
  await form.waitFor({ state: 'detached' })
  await expect.poll(focused).toBe('Formulaire')
})

test('the second press of a double click is not for the dialog that the first has opened', async () => {
  for (const name of ['Date', 'Feuille']) {
    await pressTwice(button(name))
    await page.getByRole('dialog').waitFor()
    await page.waitForTimeout(500)
    expect(await page.getByRole('dialog').count()).toBe(1)
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
})

test('Enter pressed twice closes a dialog, and doesn’t press what had opened it', async () => {
  await button('Feuille').press('Enter')
  await page.getByRole('dialog').getByRole('button').first().focus()
  await pressEnterTwice(page)
  await expect.poll(focused).toBe('Feuille')
  await page.waitForTimeout(200)
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('three toasts stay, and none leaves under the pointer', async () => {
  await page.clock.install()
  for (let shown = 0; shown < 4; shown++) await button('Montrer une notification').click()
  const toasts = page.getByText('Huile végétale 1 L')
  await expect.poll(() => toasts.count()).toBe(3)
  await toasts.last().hover()
  await page.clock.runFor(6000)
  await page.clock.runFor(300)
  await expect.poll(() => toasts.count()).toBe(1)
  await page.mouse.move(5, 5)
  await page.clock.runFor(5900)
  expect(await toasts.count()).toBe(1)
  await page.clock.runFor(200)
  await page.clock.runFor(300)
  await expect.poll(() => toasts.count()).toBe(0)
})

test('a message leaves the button in sight that was pressed just above the tablet’s keyboard', async () => {
  await page.evaluate(() => {
    const virtualKeyboard = Object.assign(new EventTarget(), { boundingRect: { height: 320 } })
    Object.defineProperty(navigator, 'virtualKeyboard', { value: virtualKeyboard })
  })
  await page.setViewportSize({ width: 640, height: 800 })
  const show = button('Montrer une notification')
  await show.evaluate(element => {
    element.scrollIntoView({ block: 'end' })
    element.closest('main')!.scrollBy(0, 340)
  })
  expect((await show.boundingBox())!.y).toBeGreaterThan(360)
  await show.click()
  await expect.poll(async () => (await page.getByText('Huile végétale 1 L').boundingBox())!.y).toBeLessThan(200)
})

test('a list under its field is gone through by keyboard, and what can’t be chosen is passed over', async () => {
  const unit = page.getByRole('combobox', { name: 'Unité de vente' })
  await unit.focus()
  for (const [keys, chosen] of [
    ['ArrowDown ArrowDown Space', 'Plaquette de 10'],
    ['ArrowDown ArrowUp Escape', 'Plaquette de 10'],
    ['b Enter', 'Boîte'],
    ['Space ArrowDown Enter', 'Plaquette de 10'],
    ['Enter Home Enter', 'Boîte'],
    ['Enter End ArrowDown Enter', 'Plaquette de 10'],
    ['Enter PageUp Enter', 'Boîte'],
  ] as const) {
    for (const key of keys.split(' ')) await page.keyboard.press(key)
    await page.getByRole('listbox').waitFor({ state: 'detached' })
    await expect.poll(() => unit.textContent()).toBe(chosen)
  }
})

test('a list longer than its room opens at what is chosen', async () => {
  const unit = page.getByRole('combobox', { name: 'Unité de vente' })
  await unit.focus()
  for (const key of ['Enter', 'End', 'Enter']) await page.keyboard.press(key)
  await page.setViewportSize({ width: 1280, height: 200 })
  await unit.click()
  const bottom = (role: 'listbox' | 'option', selected?: boolean) =>
    page.getByRole(role, { selected }).evaluate(element => element.getBoundingClientRect().bottom)
  await expect.poll(async () => (await bottom('option', true)) < (await bottom('listbox'))).toBe(true)
})
