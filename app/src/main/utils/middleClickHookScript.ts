/**
 * The Windows helper that swallows wheel clicks, so that they neither scroll a page nor take the focus from the field
 * being dictated into. It runs in its own process, because a slow hook makes the mouse stutter system-wide. It prints
 * "ready", "down" for a swallowed press, "passed" for a press injected by another program, and "error" with a reason.
 */

/** Must compile without warnings with the compiler that ships with Windows, which supports C# 5. */
const HOOK_SOURCE = `
using System;
using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Threading;

public static class VudedirMiddleClickHook
{
    private const int WH_MOUSE_LL = 14;
    private const int WM_MBUTTONDOWN = 0x0207;
    private const int WM_MBUTTONUP = 0x0208;
    private const int LLMHF_INJECTED = 0x01;
    // Offset in MSLLHOOKSTRUCT, after the position (two integers) and the mouse data.
    private const int FlagsOffset = 12;

    private delegate IntPtr HookCallback(int code, IntPtr message, IntPtr record);

    [DllImport("user32.dll", CharSet = CharSet.Unicode, SetLastError = true)]
    private static extern IntPtr SetWindowsHookEx(int kind, HookCallback callback, IntPtr module, uint thread);
    [DllImport("user32.dll")]
    private static extern bool UnhookWindowsHookEx(IntPtr hook);
    [DllImport("user32.dll")]
    private static extern IntPtr CallNextHookEx(IntPtr hook, int code, IntPtr message, IntPtr record);
    [DllImport("user32.dll", CharSet = CharSet.Unicode)]
    private static extern int GetMessage(IntPtr message, IntPtr window, uint first, uint last);
    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    private static extern IntPtr GetModuleHandle(string name);

    // Written by a separate thread: the hook must not wait for the pipe.
    private static readonly BlockingCollection<string> Lines = new BlockingCollection<string>();
    // Keeps the delegate from being garbage-collected while Windows still calls it.
    private static readonly HookCallback Callback = OnMouse;
    private static IntPtr hook = IntPtr.Zero;
    private static bool isPressSwallowed = false;

    public static void Run()
    {
        StartThread(WriteLines);
        StartThread(WaitForEndOfInput);
        hook = SetWindowsHookEx(WH_MOUSE_LL, Callback, GetModuleHandle(null), 0);
        if (hook == IntPtr.Zero)
        {
            Lines.Add("error " + Marshal.GetLastWin32Error());
            Thread.Sleep(200);
            Exit(1);
        }
        Lines.Add("ready");
        // Windows calls the hook while this thread waits for messages. None needs dispatching.
        IntPtr message = Marshal.AllocHGlobal(64);
        while (GetMessage(message, IntPtr.Zero, 0, 0) > 0) { }
        Exit(0);
    }

    private static IntPtr OnMouse(int code, IntPtr message, IntPtr record)
    {
        int kind = message.ToInt32();
        if (code >= 0 && (kind == WM_MBUTTONDOWN || kind == WM_MBUTTONUP))
        {
            bool isInjected = (Marshal.ReadInt32(record, FlagsOffset) & LLMHF_INJECTED) != 0;
            if (kind == WM_MBUTTONDOWN) Lines.Add(isInjected ? "passed" : "down");
            // A release is swallowed only if its press was.
            bool isSwallowed = !isInjected && (kind == WM_MBUTTONDOWN || isPressSwallowed);
            if (isSwallowed)
            {
                isPressSwallowed = kind == WM_MBUTTONDOWN;
                return new IntPtr(1);
            }
        }
        return CallNextHookEx(IntPtr.Zero, code, message, record);
    }

    private static void WriteLines()
    {
        try
        {
            foreach (string line in Lines.GetConsumingEnumerable())
            {
                Console.Out.WriteLine(line);
                Console.Out.Flush();
            }
        }
        catch (Exception)
        {
            Exit(0);
        }
    }

    // Input ends when the application stops the helper or exits.
    private static void WaitForEndOfInput()
    {
        try
        {
            while (Console.In.ReadLine() != null) { }
        }
        catch (Exception) { }
        Exit(0);
    }

    private static void StartThread(ThreadStart work)
    {
        Thread thread = new Thread(work);
        thread.IsBackground = true;
        thread.Start();
    }

    private static void Exit(int code)
    {
        IntPtr installed = Interlocked.Exchange(ref hook, IntPtr.Zero);
        if (installed != IntPtr.Zero) UnhookWindowsHookEx(installed);
        Environment.Exit(code);
    }
}
`

/**
 * Wraps the C# source in a PowerShell script that compiles it and then blocks in Run until the
 * helper exits. The here-string is single-quoted, so PowerShell leaves dollar signs and quotes in
 * the C# alone, and its closing mark must stay at the very start of a line. Stopping on errors
 * sends a failed Add-Type to the catch block. There the line feeds in the compiler's message
 * become spaces, because the reader takes one line as one message: a reason spread over several
 * lines would lose all but its first. The character is written as [char]10 since a backslash
 * escape would already be resolved by this template literal.
 */
export const buildHelperScript = () => `
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
$source = @'
${HOOK_SOURCE}
'@
try { Add-Type -TypeDefinition $source }
catch {
  [Console]::Out.WriteLine('error add-type ' + $_.Exception.Message.Replace([string][char]10, ' '))
  exit 1
}
[VudedirMiddleClickHook]::Run()
`
