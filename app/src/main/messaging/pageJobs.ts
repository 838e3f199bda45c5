import type { WebContents } from 'electron'

/** Tracks which page owns each running job, and abandons a page's jobs when it reloads, crashes or is destroyed. */
export function createPageJobs(abandon: (jobId: string) => void) {
  const owners = new Map<string, WebContents>()
  const watched = new WeakSet<WebContents>()

  function watch(page: WebContents): void {
    const abandonAll = () => {
      for (const [jobId, owner] of owners) {
        if (owner !== page) continue
        owners.delete(jobId)
        abandon(jobId)
      }
    }
    page.on('did-navigate', abandonAll)
    page.on('render-process-gone', abandonAll)
    page.on('destroyed', abandonAll)
    watched.add(page)
  }

  return {
    add(jobId: string, page: WebContents): void {
      if (!watched.has(page)) watch(page)
      owners.set(jobId, page)
    },
    delete: (jobId: string) => void owners.delete(jobId),
    ownerOf: (jobId: string) => owners.get(jobId),
  }
}
