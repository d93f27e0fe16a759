/** The shell knows the dialog by its address. What changes anything has a body, if only an empty one. */
export async function askShell(request: string, body?: string, triesLeft = 10): Promise<Response> {
  const method = body === undefined ? 'GET' : 'POST'
  try {
    return await fetch(`${location.pathname}/${request}`, { method, body })
  } catch (error) {
    // While the system joins or leaves a network, the browser gives up requests, even those to this machine.
    if (!triesLeft) throw error
    return askShell(request, body, triesLeft - 1)
  }
}
