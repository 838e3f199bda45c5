/*
 * Models application, tray and popup menus as trees of items. Templates become `Menu` and
 * `MenuItem` objects; `showMenu` remembers the current menu of each place and records a plain
 * description of it. A popup's description also goes to the page of its window, which answers with
 * the index of the chosen item, and `setupPopupMenus` turns that into a click. `chooseMenuItem`
 * clicks by a path of labels instead.
 */
import { refuseUnknown } from '../missing'
import { type MenuEntry, QUESTION } from '../page/messages'
import { record } from '../record'
import { answerQuestion } from '../requests'
import { BrowserWindow } from '../windows/browserWindow'

type Template = Electron.MenuItemConstructorOptions

type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'delete' | 'selectAll'

/** Default labels for standard roles, and commands for the edit roles. */
const ROLES: Record<string, { label: string; command?: EditCommand }> = {
  undo: { label: 'Undo', command: 'undo' },
  redo: { label: 'Redo', command: 'redo' },
  cut: { label: 'Cut', command: 'cut' },
  copy: { label: 'Copy', command: 'copy' },
  paste: { label: 'Paste', command: 'paste' },
  delete: { label: 'Delete', command: 'delete' },
  selectall: { label: 'Select All', command: 'selectAll' },
}

export class MenuItem {
  readonly id: string
  readonly label: string
  readonly type: string
  readonly role: string | undefined
  readonly submenu: Menu | undefined
  enabled: boolean
  visible: boolean
  checked: boolean

  constructor(private readonly template: Template) {
    const { id = '', role, submenu } = template
    this.id = id
    this.role = role?.toLowerCase()
    // An explicit label wins, then the default for the role, then the role as written. `{ role:
    // 'selectAll' }` is labelled `Select All`, because the lookup uses the lower-case `selectall`.
    this.label = template.label ?? ROLES[this.role ?? '']?.label ?? role ?? ''
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as unknown as Menu | undefined)
    this.type = template.type ?? (this.submenu ? 'submenu' : 'normal')
    this.enabled = template.enabled ?? true
    this.visible = template.visible ?? true
    this.checked = template.checked ?? false
  }

  click(window = BrowserWindow.getFocusedWindow()): void {
    if (!this.enabled) throw new Error(`The menu item "${this.label}" is disabled`)
    // The state changes before the callback runs, so the callback already sees the new `checked`.
    if (this.type === 'checkbox') this.checked = !this.checked
    if (this.type === 'radio') this.checked = true
    this.template.click?.(this as never, (window ?? undefined) as never, {} as never)
    const command = ROLES[this.role ?? '']?.command
    if (command) window?.webContents[command]()
  }
}

export class Menu {
  readonly items: MenuItem[] = []

  static buildFromTemplate(template: (Template | MenuItem)[]): Menu {
    const menu = new Menu()
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item))
    return menu
  }

  static setApplicationMenu(menu: Menu | null): void {
    showMenu('application', menu)
  }

  static getApplicationMenu(): Menu | null {
    return shown.get('application') ?? null
  }

  append(item: MenuItem): void {
    this.items.push(item)
  }

  /**
   * Searches depth first: an item's submenu comes before the item's next sibling.
   */
  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id)
      if (found) return found
    }
    return null
  }

  /** Appears inside the page of its window. */
  popup({ window, x, y }: Electron.PopupOptions = {}): void {
    // Stored under this place because the page answers only with an index, which needs the menu to
    // be looked up again.
    showMenu('Menu.popup', this)
    const owner = (window as unknown as BrowserWindow | undefined) ?? BrowserWindow.getFocusedWindow()
    const place = x === undefined || y === undefined ? undefined : { x, y }
    owner?.webContents.send(`${QUESTION}menu`, describe(this), place)
  }

  closePopup(): void {
    // A choice that arrives after this finds no menu and is ignored.
    shown.delete('Menu.popup')
  }
}
refuseUnknown(Menu.prototype, 'electron.Menu')
refuseUnknown(MenuItem.prototype, 'electron.MenuItem')

const shown = new Map<string, Menu>()

/** Shows a menu in a page and lets the user choose an item. */
export function setupPopupMenus(): void {
  answerQuestion('menu choice', (contents, index) => {
    // The index counts visible items only, as `describe` leaves hidden ones out: with items A,
    // hidden B and C, index 1 is C. Both filters must stay the same.
    const item = shown.get('Menu.popup')?.items.filter(({ visible }) => visible)[index as number]
    item?.click(BrowserWindow.fromId(contents.id))
  })
}

/** Records a menu together with where it would appear. */
export function showMenu(place: string, menu: Menu | null): void {
  if (menu) shown.set(place, menu)
  else shown.delete(place)
  record(place, menu && describe(menu))
}

/**
 * Reduces a menu to plain data, level by level and without callbacks. Hidden items vanish together
 * with their submenus.
 */
function describe(menu: Menu): MenuEntry[] {
  return menu.items
    .filter((item) => item.visible)
    .map(({ label, type, enabled, checked, submenu }) => ({
      label,
      type,
      enabled,
      ...(type === 'checkbox' || type === 'radio' ? { checked } : {}),
      ...(submenu ? { submenu: describe(submenu) } : {}),
    }))
}

/**
 * Follows one label per level: `['File', 'Open']` finds `File`, then looks for `Open` in its
 * submenu. A label that is not found leaves no menu for the next one, so any gap ends in the error
 * below, as does an empty list.
 */
export function chooseMenuItem(place: string, labels: string[]): void {
  let menu = shown.get(place)
  let item: MenuItem | undefined
  for (const label of labels) {
    item = menu?.items.find((candidate) => candidate.visible && candidate.label === label)
    menu = item?.submenu
  }
  if (!item) throw new Error(`There is no "${labels.join(' > ')}" in the menu "${place}"`)
  item.click()
}
