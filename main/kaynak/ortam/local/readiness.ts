// What stands between an instance on this computer and a connection over the network.
import { win32 } from 'node:path';
import type { EnvironmentCheck } from '#shared/contracts/kaynak/ortam.ts';
import { isDefaultInstance, portOf } from '#shared/kaynak/ortam/server-names.ts';
import type { Runner } from '#workers/sql/programs.ts';
import { type FirewallFinding, parseFirewallRules } from './firewall.ts';
import { LOCAL_COMMAND_TIMEOUT_MS, type RegisteredInstance, readKey, serviceState } from './registry.ts';

type Finding = Omit<EnvironmentCheck, 'code' | 'label'>;

/**
 * This order is the order of the result. Each code must also be a key of the findings in
 * checkReadiness, which the literal types enforce.
 */
const CHECKS = [
  { code: 'tcp', label: 'TCP/IP bağlantısı' },
  { code: 'port', label: 'Port' },
  { code: 'browser', label: 'SQL Server Browser hizmeti' },
  { code: 'firewall', label: 'Güvenlik duvarı kuralı' },
  { code: 'kimlik_modu', label: 'Kimlik doğrulama modu' },
] as const;

/**
 * Inbound rules only. The verbose form adds each rule's program, which the search for sqlservr.exe
 * depends on.
 */
const LIST_RULES = ['advfirewall', 'firewall', 'show', 'rule', 'name=all', 'dir=in', 'verbose'];
const MIXED_LOGIN_MODE = 2;

const passed = (detail: string): Finding => ({ passed: true, detail, fix: null });
const unmeasured = (detail: string): Finding => ({ passed: null, detail, fix: null });
/**
 * Callers pass the fix without a full stop, because the sentence is finished here with the offer
 * of the preparation script.
 */
const failed = (detail: string, fix: string): Finding => ({
  passed: false,
  detail,
  fix: `${fix} ya da hazırlık betiğini çalıştırın.`,
});
/**
 * An unreadable setting is unknown, so it must not show up as a failure with a fix.
 */
const UNREAD = unmeasured('Ayar kayıt defterinden okunamadı.');

export const emptyChecks = (detail: string): EnvironmentCheck[] =>
  CHECKS.map((check) => ({ ...check, ...unmeasured(detail) }));

/**
 * The registry prints numbers in hexadecimal, which Number understands: "0x1" becomes 1 and
 * passes, "0x0" becomes 0 and fails.
 */
function tcpFinding(enabled: string | undefined): Finding {
  if (!enabled) return UNREAD;
  return Number(enabled)
    ? passed('TCP/IP açık.')
    : failed(
        'TCP/IP kapalı; sunucuya ağdan bağlanılamaz.',
        'SQL Server Configuration Manager’da TCP/IP’yi açıp hizmeti yeniden başlatın',
      );
}

/**
 * The flag tells a key that couldn't be read from one that was read but holds no port. A fixed
 * port wins over a dynamic one: an empty TcpPort with 50123 as the dynamic port passes as dynamic.
 */
function portFinding(read: boolean, fixed: number | null, dynamic: number | null): Finding {
  if (!read) return UNREAD;
  if (fixed) return passed(`Sabit port: ${fixed}.`);
  return dynamic
    ? passed(`Dinamik port (şu an ${dynamic}); bağlanırken SQL Server Browser’dan öğrenilir.`)
    : failed(
        'Örneğe henüz port verilmemiş.',
        'TCP/IP ayarlarının IPAll bölümüne bir port yazıp hizmeti yeniden başlatın',
      );
}

/**
 * A stopped Browser is a failure only where clients must ask it for the port.
 */
function browserFinding(state: string | null, needed: boolean): Finding {
  if (state === 'RUNNING') return passed('Hizmet çalışıyor.');
  return needed
    ? failed(
        'Hizmet çalışmıyor; adlı örneğin portu öğrenilemez.',
        'Windows Hizmetler’de SQL Server Browser’ı otomatik başlayacak biçimde başlatın',
      )
    : passed('Hizmet çalışmıyor; sabit portlu varsayılan örnek için gerekmez.');
}

/**
 * The order matters: unread rules are unmeasured, then the server itself must be let in, by
 * program or by port, and only then does the Browser's rule count. If only a port rule matched,
 * there are no profiles to show.
 */
function firewallFinding(rules: FirewallFinding | null, browserNeeded: boolean): Finding {
  if (!rules) return unmeasured('Güvenlik duvarı kuralları okunamadı.');
  if (!rules.serverRules && !rules.portRule)
    return failed(
      'SQL Server’a gelen bağlantılara izin veren kural yok.',
      'Güvenlik duvarında sqlservr.exe için gelen kuralı açın',
    );
  if (browserNeeded && !rules.browserRule)
    return failed(
      'SQL Server Browser’a (UDP 1434) izin veren kural yok.',
      'Güvenlik duvarında UDP 1434 için gelen kuralı açın',
    );
  return passed(`İzin veren kural var${rules.profiles.length ? ` (${rules.profiles.join(', ')})` : ''}.`);
}

/**
 * Compared as a number, since the registry gives "0x2" and not "2".
 */
function loginModeFinding(mode: string | undefined): Finding {
  if (!mode) return UNREAD;
  return Number(mode) === MIXED_LOGIN_MODE
    ? passed('Karma mod: SQL Server girişleri kabul ediliyor.')
    : failed(
        'Yalnız Windows kimliği kabul ediliyor; okuyucu kullanıcı giriş yapamaz.',
        'Sunucunun güvenlik ayarlarında karma modu seçip hizmeti yeniden başlatın',
      );
}

/**
 * Gathers the registry values, the firewall listing and the Browser's state, then turns each into
 * a finding. A source that can't be read affects only the findings that rest on it.
 */
export async function checkReadiness(
  run: Runner,
  { name, key }: RegisteredInstance,
): Promise<EnvironmentCheck[]> {
  const tcpKey = `${key}\\MSSQLServer\\SuperSocketNetLib\\Tcp`;
  const ports = await readKey(run, `${tcpKey}\\IPAll`);
  // Several ports are listed with commas.
  const fixed = portOf(ports.get('TcpPort')?.split(',')[0]);
  const dynamic = portOf(ports.get('TcpDynamicPorts'));
  // A named instance needs the Browser even with a fixed port; the default instance needs it only
  // when it has none.
  const browserNeeded = !isDefaultInstance(name) || !fixed;
  const binRoot = (await readKey(run, `${key}\\Setup`)).get('SQLBinRoot');
  // Without the folder, the rule parser accepts a rule for any sqlservr.exe, whichever instance it
  // belongs to.
  const program = binRoot ? win32.join(binRoot, 'sqlservr.exe') : null;
  const listing = await run('netsh', LIST_RULES, LOCAL_COMMAND_TIMEOUT_MS);
  // A failed netsh gives null, not an empty rule list, which would be reported as a missing rule.
  // The fixed port is preferred, as in portFinding.
  const rules = listing.code === 0 ? parseFirewallRules(listing.stdout, program, fixed ?? dynamic) : null;
  const findings = {
    tcp: tcpFinding((await readKey(run, tcpKey)).get('Enabled')),
    port: portFinding(ports.size > 0, fixed, dynamic),
    browser: browserFinding(await serviceState(run, 'SQLBrowser'), browserNeeded),
    firewall: firewallFinding(rules, browserNeeded),
    kimlik_modu: loginModeFinding((await readKey(run, `${key}\\MSSQLServer`)).get('LoginMode')),
  };
  return CHECKS.map((check) => ({ ...check, ...findings[check.code] }));
}
