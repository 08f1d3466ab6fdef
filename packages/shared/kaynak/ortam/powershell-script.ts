// The script with which an administrator opens a SQL Server instance to the office network.
import { DEFAULT_SQL_PORT, SQL_BROWSER_UDP_PORT, serviceNameOf } from './server-names.ts';

/**
 * Ends each line, the last one included, with CR LF: "a" and "b" give "a\r\nb\r\n". The entries
 * must not hold line breaks of their own, which is why powershellScript splits BODY at "\n" before
 * passing it in. An empty string gives a blank line, as sqlScript uses it between its comments and
 * its statements.
 */
export const lines = (texts: readonly string[]): string => `${texts.join('\r\n')}\r\n`;

/**
 * Plain sentences without comment signs, because they are used twice: preparationScripts shows
 * them as notes, and remoteHeader puts "# " before each. In the template four backslashes give two
 * and two give one, so the host SRV yields \\SRV\zirvenet. The host is inserted as it stands and
 * must be a single line, or the rest of it would fall outside the script's comment;
 * scriptTargetHost checks that beforehand.
 */
export const remoteNotes = (host: string): string[] => [
  `Bu betiği ANA MAKİNEDE (${host}) yönetici olarak çalıştırın; terminal bilgisayarda çalıştırmayın (burada SQL Server yok).`,
  `Betiği ana makineye taşımak için \\\\${host}\\zirvenet paylaşımını (Zirve) veya USB bellek kullanabilirsiniz.`,
];

/**
 * An empty list for null lets powershellScript spread the result without a condition, and the
 * script then starts with its title. scriptTargetHost also gives null for names of this computer
 * such as "localhost", so the warning to run the script elsewhere appears only for another
 * machine. All of these lines are comments and come before the assignments of $ornek and $hizmet,
 * which BODY reads.
 */
export const remoteHeader = (host: string | null): string[] =>
  host ? ['#', ...remoteNotes(host).map((note) => `# ${note}`)] : [];

/** A port that is set stays: the accounting program's terminals may have it in their settings. */
const BODY = String.raw`$ErrorActionPreference = 'Stop'
$kimlik = [Security.Principal.WindowsPrincipal][Security.Principal.WindowsIdentity]::GetCurrent()
if (-not $kimlik.IsInRole([Security.Principal.WindowsBuiltInRole]::Administrator)) {
  throw 'PowerShell penceresini "Yönetici olarak çalıştır" ile açın.'
}

$anahtar = $null
foreach ($kok in 'HKLM:\SOFTWARE\Microsoft\Microsoft SQL Server', 'HKLM:\SOFTWARE\WOW6432Node\Microsoft\Microsoft SQL Server') {
  $adlar = Get-ItemProperty -LiteralPath "$kok\Instance Names\SQL" -ErrorAction SilentlyContinue
  if (-not $anahtar -and $adlar -and $adlar.$ornek) { $anahtar = "$kok\$($adlar.$ornek)" }
}
if (-not $anahtar) { throw "$ornek örneği bu bilgisayarda bulunamadı; hiçbir ayar değiştirilmedi." }

# 1. TCP/IP
$tcp = "$anahtar\MSSQLServer\SuperSocketNetLib\Tcp"
Set-ItemProperty -LiteralPath $tcp -Name Enabled -Value 1

# 2. Port: tanımlı port korunur; hiç yoksa varsayılan örneğe sabit, adlı örneğe dinamik port verilir.
$portlar = Get-ItemProperty -LiteralPath "$tcp\IPAll"
if (-not $portlar.TcpPort -and -not $portlar.TcpDynamicPorts) {
  if ($ornek -eq 'MSSQLSERVER') { Set-ItemProperty -LiteralPath "$tcp\IPAll" -Name TcpPort -Value '${DEFAULT_SQL_PORT}' }
  else { Set-ItemProperty -LiteralPath "$tcp\IPAll" -Name TcpDynamicPorts -Value '0' }
}

# 3. SQL Server Browser
Set-Service -Name SQLBrowser -StartupType Automatic
Start-Service -Name SQLBrowser

# 4. Güvenlik duvarı: yalnız yerel ağdan gelen bağlantılara izin verilir.
$program = Join-Path (Get-ItemProperty -LiteralPath "$anahtar\Setup").SQLBinRoot 'sqlservr.exe'
$sunucuKurali = "Zevra - SQL Server ($ornek)"
$browserKurali = 'Zevra - SQL Server Browser'
Remove-NetFirewallRule -DisplayName $sunucuKurali, $browserKurali -ErrorAction SilentlyContinue
New-NetFirewallRule -DisplayName $sunucuKurali -Direction Inbound -Action Allow -Protocol TCP -Program $program -RemoteAddress LocalSubnet | Out-Null
New-NetFirewallRule -DisplayName $browserKurali -Direction Inbound -Action Allow -Protocol UDP -LocalPort ${SQL_BROWSER_UDP_PORT} -RemoteAddress LocalSubnet | Out-Null

# 5. Karma kimlik doğrulama: okuyucu kullanıcı bir SQL Server girişidir.
Set-ItemProperty -LiteralPath "$anahtar\MSSQLServer" -Name LoginMode -Value 2

Restart-Service -Name $hizmet -Force
Write-Host "$ornek hazır. Zevra içinde bağlantıyı yeniden test edin."`;

/** Both names have been checked: neither holds a quote or a line end. */
export const powershellScript = (instance: string, host: string | null): string =>
  lines([
    ...remoteHeader(host),
    `# Zevra — SQL Server ağ hazırlığı (${instance})`,
    '# SQL hizmeti sonunda yeniden başlar; mesai dışında çalıştırın. Hiçbir veri tabanına dokunulmaz.',
    `$ornek = '${instance}'`,
    `$hizmet = '${serviceNameOf(instance)}'`,
    ...BODY.split('\n'),
  ]);
