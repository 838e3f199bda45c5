/** Scripts that query and restore the foreground window. Only digits and bundle identifiers are ever interpolated. */

const FOCUS_FUNCTIONS = `
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;
public static class VudedirFocus {
  [DllImport("user32.dll")] public static extern IntPtr GetForegroundWindow();
  [DllImport("user32.dll")] public static extern uint GetWindowThreadProcessId(IntPtr window, out uint processId);
  [DllImport("user32.dll")] public static extern bool IsWindow(IntPtr window);
  [DllImport("user32.dll")] public static extern bool SetForegroundWindow(IntPtr window);
}
'@
$owner = [uint32]0
`

/** Writes the window's handle and its owner's process id: "1234:5678". */
export const WINDOWS_CAPTURE = `${FOCUS_FUNCTIONS}
$window = [VudedirFocus]::GetForegroundWindow()
[void][VudedirFocus]::GetWindowThreadProcessId($window, [ref]$owner)
[Console]::Out.Write("$($window.ToInt64()):$owner")
`

/** Writes "True" when the window is in front afterwards. Its handle may belong to another application by now. */
export const windowsRestore = (hwnd: string, pid: string) => `${FOCUS_FUNCTIONS}
$window = [IntPtr][int64]'${hwnd}'
[void][VudedirFocus]::GetWindowThreadProcessId($window, [ref]$owner)
if ([VudedirFocus]::IsWindow($window) -and $owner -eq [uint32]'${pid}') {
  [void][VudedirFocus]::SetForegroundWindow($window)
  Start-Sleep -Milliseconds 100
  [Console]::Out.Write([VudedirFocus]::GetForegroundWindow() -eq $window)
}
`

/** Prints the bundle identifier of the foreground application. */
export const MAC_CAPTURE =
  'tell application "System Events" to get bundle identifier of first application process whose frontmost is true'

export const macRestore = (bundle: string) => [`tell application id "${bundle}" to activate`, 'delay 0.1', MAC_CAPTURE]
