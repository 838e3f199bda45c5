/**
 * Supabase's edge function `delete-account`: deletes the user who calls it, and with the user all their rows. It imports
 * nothing, so that it can be pasted into Supabase's editor. The local backend runs it too.
 */
declare const Deno:
  | { serve(answer: (request: Request) => Promise<Response>): void; env: { get(name: string): string | undefined } }
  | undefined

/** Sends a request to the project's sign-in server. */
type SignInServer = (path: string, init: RequestInit) => Response | Promise<Response>

// The installed application's pages are files, so the browser asks before it sends the request.
const headers = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'authorization, content-type',
}

export async function deleteAccount(request: Request, secretKey: string, ask: SignInServer): Promise<Response> {
  if (request.method === 'OPTIONS') return new Response(null, { status: 204, headers })

  const Authorization = request.headers.get('Authorization') ?? ''
  const caller = await ask('/user', { headers: { apikey: secretKey, Authorization } })
  if (!caller.ok) return Response.json({ error: 'Not authenticated' }, { status: 401, headers })

  const { id } = await caller.json()
  const deletion = await ask(`/admin/users/${id}`, {
    method: 'DELETE',
    headers: { apikey: secretKey, Authorization: `Bearer ${secretKey}` },
  })
  if (deletion.ok) return Response.json({ success: true }, { headers })
  console.error('The sign-in server did not delete the user', deletion.status, await deletion.text())
  return Response.json({ error: 'The account could not be deleted' }, { status: 500, headers })
}

if (typeof Deno !== 'undefined') {
  const { env } = Deno
  const secretKey = env.get('BACKEND_SECRET_KEY') ?? ''
  const ask: SignInServer = (path, init) => fetch(`${env.get('SUPABASE_URL')}/auth/v1${path}`, init)
  Deno.serve((request) => deleteAccount(request, secretKey, ask))
}
