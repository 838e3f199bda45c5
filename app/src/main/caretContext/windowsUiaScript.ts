/**
 * Reads the characters around the caret on Windows through UI Automation. Each input line "q" produces one line of
 * JSON, with at most two characters before the caret and one after it.
 */
export const buildWindowsUiaScript = (ownPid: number) => `
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
Add-Type -AssemblyName 'UIAutomationClient', 'UIAutomationTypes'
$utf8 = New-Object System.Text.UTF8Encoding($false)
$questions = New-Object System.IO.StreamReader([Console]::OpenStandardInput(), $utf8)
$answers = New-Object System.IO.StreamWriter([Console]::OpenStandardOutput(), $utf8)
$answers.AutoFlush = $true

$atStart = [System.Windows.Automation.Text.TextPatternRangeEndpoint]::Start
$atEnd = [System.Windows.Automation.Text.TextPatternRangeEndpoint]::End
$character = [System.Windows.Automation.Text.TextUnit]::Character

function Read-Caret {
  $element = [System.Windows.Automation.AutomationElement]::FocusedElement
  if ($null -eq $element) { return @{ s = 'none'; r = 'no-focus' } }
  if ($element.Current.ProcessId -eq ${ownPid}) { return @{ s = 'none'; r = 'own-window' } }
  $pattern = $null
  if (-not $element.TryGetCurrentPattern([System.Windows.Automation.TextPattern]::Pattern, [ref]$pattern)) {
    return @{ s = 'none'; r = 'no-textpattern' }
  }
  $selection = @($pattern.GetSelection())
  if ($selection.Count -eq 0) { return @{ s = 'none'; r = 'no-selection' } }

  $before = $selection[0].Clone()
  $before.MoveEndpointByRange($atEnd, $selection[0], $atStart)
  $back = -$before.MoveEndpointByUnit($atStart, $character, -2)
  $after = $selection[0].Clone()
  $after.MoveEndpointByRange($atStart, $selection[0], $atEnd)
  $forward = $after.MoveEndpointByUnit($atEnd, $character, 1)

  $answer = @{ s = 'uia'; b = ''; a = ''; mb = $back; ma = $forward }
  if ($back -ne 0) { $answer.b = $before.GetText(8) }
  if ($forward -ne 0) { $answer.a = $after.GetText(4) }
  return $answer
}

function Get-Answer {
  $watch = [System.Diagnostics.Stopwatch]::StartNew()
  try { $answer = Read-Caret }
  catch { $answer = @{ s = 'none'; r = 'error'; e = $_.Exception.GetType().Name } }
  $answer.ms = [int]$watch.ElapsedMilliseconds
  return ConvertTo-Json -InputObject $answer -Compress
}

# Warm up: the first query is much slower than later ones.
[void](Get-Answer)
$answers.WriteLine('{"ready":true}')
while ($null -ne ($line = $questions.ReadLine())) {
  if ($line.Trim() -eq 'q') { $answers.WriteLine((Get-Answer)) }
}
`
