import type { Page } from 'playwright-core'

/** Whether the account's data file holds every change that its window storage has seen. */
export const isDataFileWritten = (page: Page) =>
  page.evaluate(async () => {
    const account = localStorage.getItem('vudedir-active-namespace') ?? ''
    const file = await window.desktopAPI.readPersistentData(account)
    return String(file?.changeCount) === localStorage.getItem(`${account}::data_changes`)
  })
