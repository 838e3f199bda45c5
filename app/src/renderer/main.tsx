import { createRoot } from 'react-dom/client'
import './main.css'

const root = document.getElementById('root')
if (root) {
  createRoot(root).render(
    <main className="grid h-screen place-content-center bg-white text-slate-900 dark:bg-slate-900 dark:text-white">
      <h1 className="text-4xl font-semibold">Vudedir</h1>
    </main>,
  )
}
