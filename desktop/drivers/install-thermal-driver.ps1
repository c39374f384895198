# Gives a receipt printer a Windows print queue, or finds the one it has. Prints one line of JSON at its end.
# Runs as the signed-in user: what needs more rights fails quietly, and the last line says so.
param([string]$PrinterType = 'AUTO', [string]$PortName = '', [string]$VendorHint = '')

$ErrorActionPreference = 'SilentlyContinue'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false

# Where a shop finds its maker's own driver.
$driverPages = @{
  'Epson' = 'https://epson.com/support'
  'Xprinter' = 'https://www.xprintertech.com'
  'Rongta' = 'https://www.rongtatech.com'
  'TVS Electronics' = 'https://www.tvs-e.in'
  'Rugtek' = 'https://www.google.com/search?q=rugtek+thermal+printer+driver'
}
# Of this maker only the TM models print receipts.
$receiptEpson = '\btm[- ]?[a-z]{0,2}\d'

$devices = @(Get-PnpDevice -PresentOnly | Where-Object {
    ('Printer', 'USB', 'Bluetooth', 'Ports') -contains $_.Class -and $_.FriendlyName -and $_.Status -ne 'Unknown' })
$queues = @(Get-Printer)
$ports = @(Get-PrinterPort | Where-Object { $_.Name -match '^(USB|COM)\d+' })

$hint = ($VendorHint + ' ' + (($devices | ForEach-Object { $_.FriendlyName }) -join ' | ')).ToLower()
$vendor = 'Generic ESC/POS'
$paperWidth = '80mm'
if ($hint -match 'epson|tm-t|tm-m') {
  $vendor = 'Epson'
} elseif ($hint -match 'xprinter|xp-58|xp-80|xp-q|xp-n') {
  $vendor = 'Xprinter'
  if ($hint -match '58') { $paperWidth = '58mm' }
} elseif ($hint -match 'rongta|rp58|rp80|rp326|rpp02') {
  $vendor = 'Rongta'
  if ($hint -match '58|rpp02') { $paperWidth = '58mm' }
} elseif ($hint -match 'tvs|rp-3160|rp-3200|rp-45|msp') {
  $vendor = 'TVS Electronics'
  if ($hint -match '58|45') { $paperWidth = '58mm' }
} elseif ($hint -match 'rugtek|bp02') {
  $vendor = 'Rugtek'
  if ($hint -match '58|bp02') { $paperWidth = '58mm' }
}

if ($PrinterType -match '58') {
  $paperWidth = '58mm'
} elseif ($PrinterType -match '80') {
  $paperWidth = '80mm'
} elseif ($hint -match 'pos-?58|xp-?58|rpp02|mtp-?2|mtp-?3|58mm|2-?inch') {
  $paperWidth = '58mm'
}
$queueName = if ($paperWidth -eq '58mm') { 'Quenvo POS-58' } else { 'Quenvo POS-80' }

$existing = $queues | Where-Object {
  $_.Name -match 'Quenvo POS|POS-?58|POS-?80|Generic\s*/?\s*Text|Xprinter|Rongta|TVS|Rugtek|RPP02|MTP' -or
  $_.Name -match $receiptEpson } | Select-Object -First 1

$port = $PortName.Trim().ToUpper()
if (-not $port) {
  $port = ($ports | Where-Object { $_.Name -match '^USB\d+' } | Select-Object -First 1).Name
}
if (-not $port) {
  $serial = (Get-ItemProperty 'HKLM:\HARDWARE\DEVICEMAP\SERIALCOMM').PSObject.Properties |
    Where-Object { $_.Name -notlike 'PS*' -and $_.Value -match '^COM\d+$' } | Select-Object -First 1
  if ($serial) { $port = ([string]$serial.Value).ToUpper() + ':' }
}
if (-not $port) { $port = 'USB001' }
if ($port -match '^COM\d+$') { $port = $port + ':' }

$driver = (Get-PrinterDriver | Where-Object {
    $_.Name -match 'Generic\s*/?\s*Text|POS-?58|POS-?80|Xprinter|Rongta|TVS|Rugtek' -or $_.Name -match $receiptEpson
  } | Select-Object -First 1).Name
if (-not $driver) {
  $driver = 'Generic / Text Only'
  Add-PrinterDriver -Name $driver
}
if (-not (Get-PrinterPort -Name $port)) { Add-PrinterPort -Name $port }

if ($existing) {
  $action = 'CONFIGURED_EXISTING'
  $finalQueue = $existing.Name
} else {
  $action = 'INSTALLED_NEW_QUEUE'
  $finalQueue = $queueName
  Add-Printer -Name $queueName -DriverName $driver -PortName $port
}

$found = Get-Printer | Where-Object { $_.Name -eq $finalQueue } | Select-Object -First 1
$message = if ($found) {
  "Windows ESC/POS printer queue '$finalQueue' is ready ($driver on $port, $paperWidth)."
} else {
  "Could not auto-create Windows printer queue (may require Administrator rights). Using direct raw ESC/POS port mode ($port)."
}
[pscustomobject]@{
  success = [bool]$found
  action = $action
  installedQueueName = $finalQueue
  driverUsed = if ($found) { $found.DriverName } else { $driver }
  portUsed = if ($found) { $found.PortName } else { $port }
  paperWidth = $paperWidth
  vendorDetected = $vendor
  vendorDriverUrl = [string]$driverPages[$vendor]
  message = $message
} | ConvertTo-Json -Compress
