// The road to a SQL Server, measured step by step without signing in.
import type { DiagnosisStep, DiagnosisTarget, RemoteDiagnosis } from '#shared/contracts/kaynak/ortam.ts';
import { DIAGNOSIS_WHERE_LABELS } from '#shared/kaynak/ortam/roles.ts';
import {
  DEFAULT_INSTANCE,
  DEFAULT_SQL_PORT,
  isDefaultInstance,
  isLocalHostName,
  splitServerText,
} from '#shared/kaynak/ortam/server-names.ts';
import { bareHost, classifySqlHost } from '../../sql/host-scope.ts';
import { instanceRequest, parseSvrResp } from './browser-protocol.ts';
import { probeTcp, resolveHost, type TcpProbe, type Transport } from './sockets.ts';

/**
 * Applies to each wait on its own, so name, Browser and port together can take about three times
 * as long.
 */
const STEP_TIMEOUT_MS = 4000;

/**
 * A finding may name its own place to mend, which then replaces that of its step.
 */
type Finding = Pick<DiagnosisStep, 'passed' | 'detail' | 'fix'> & Partial<Pick<DiagnosisStep, 'where'>>;

/**
 * In the order in which they are measured. The place is where a failure of that step is normally
 * mended.
 */
const STEPS = [
  { code: 'ad', label: 'Ad çözümleme', where: 'terminal' },
  { code: 'browser', label: 'SQL Server Browser', where: 'ana_makine' },
  { code: 'tcp', label: 'TCP portu', where: 'ana_makine' },
  { code: 'giris', label: 'Giriş', where: 'ana_makine' },
] as const;

const passed = (detail: string): Finding => ({ passed: true, detail, fix: null });
const unmeasured = (detail: string): Finding => ({ passed: null, detail, fix: null });
const failed = (detail: string, fix: string): Finding => ({ passed: false, detail, fix });
const NOT_REACHED = unmeasured('Önceki adım geçilemediği için ölçülmedi.');

/**
 * Asks the Browser at this address for one instance. A failed exchange counts as no reply, so the
 * caller sees null and not an exception.
 */
async function queryInstancePort(address: string, instance: string, transport: Transport) {
  const request = instanceRequest(instance);
  if (!request) return null;
  const replies = await transport([address], request, { timeoutMs: STEP_TIMEOUT_MS, firstOnly: true }).catch(
    () => [],
  );
  const servers = replies.flatMap(({ bytes }) => parseSvrResp(bytes, address));
  // The parser gives the default instance as null, so its real name is put back before comparing.
  const asked = servers.find(
    (one) => (one.instance ?? DEFAULT_INSTANCE).toUpperCase() === instance.toUpperCase(),
  );
  return (asked ?? servers[0])?.port ?? null;
}

/**
 * Gives the finding together with the address, which is null whenever the finding is a failure.
 * Outside addresses are refused twice: by the typed text, and again by what it resolves to, since
 * a harmless-looking name can lead outside the network.
 */
async function findAddress(host: string, allowExternal: boolean): Promise<[Finding, string | null]> {
  const refused = (name: string) => !allowExternal && classifySqlHost(name) === 'dis';
  const external = failed(
    'Adres bu bilgisayarın ve yerel ağın dışında; hiçbir paket gönderilmedi.',
    'Adresi kontrol edin; doğruysa kaynakta dış adrese bağlanmaya izin verin.',
  );
  // Must stay before the lookup, or a refused name would already be sent to a name server.
  if (refused(host)) return [external, null];
  const address = isLocalHostName(host) ? '127.0.0.1' : await resolveHost(host, STEP_TIMEOUT_MS);
  if (address) return refused(address) ? [external, null] : [passed(`${host} → ${address}`), address];
  const fix =
    'Makine adının yazımını ve iki bilgisayarın aynı ağda olduğunu denetleyin; ad yerine ana makinenin IP adresini de yazabilirsiniz.';
  return [failed(`${host} adı bir adrese çözülemedi.`, fix), null];
}

/**
 * Tries the cheapest source first: a given port, then the standard port of the default instance,
 * and only for a named instance the Browser. The first two send nothing and are therefore
 * unmeasured, yet still give a port for the next step.
 */
async function findPort(
  address: string,
  instance: string | null,
  given: number | null,
  transport: Transport,
): Promise<[Finding, number | null]> {
  if (given) return [unmeasured('Port yazıldığı için sorulmadı.'), given];
  if (!instance || isDefaultInstance(instance))
    return [
      unmeasured(`Varsayılan örnek ${DEFAULT_SQL_PORT} portunu kullanır; sorulmadı.`),
      DEFAULT_SQL_PORT,
    ];
  const port = await queryInstancePort(address, instance, transport);
  if (port) return [passed(`${instance} örneği ${port} portunu dinliyor.`), port];
  const fix =
    'Örnek adını denetleyin; hazırlık betiğiyle SQL Server Browser hizmetini, TCP/IP’yi ve UDP 1434’ü açın ya da portu elle yazın.';
  return [failed(`${instance} örneğinin portu öğrenilemedi.`, fix), null];
}

/**
 * Builds a finding for each outcome of the probe, and the caller picks one. The Record type makes
 * a new outcome without a text a compile error.
 */
const tcpFindings = (port: number): Record<TcpProbe, Finding> => ({
  acik: passed(`${port} portu bağlantıyı kabul etti.`),
  kapali: failed(
    `Makine yanıt verdi ama ${port} portu bağlantıyı reddetti.`,
    'SQL Server hizmetinin çalıştığını ve portun doğru olduğunu denetleyin; TCP/IP’yi hazırlık betiğiyle açın.',
  ),
  zaman_asimi: failed(
    `${port} portu zamanında yanıt vermedi.`,
    'Ana makinenin açık olduğunu denetleyin; güvenlik duvarı kuralını hazırlık betiğiyle ekleyin.',
  ),
  ulasilamiyor: {
    ...failed('Makineye giden bir ağ yolu yok.', 'Kabloyu, kablosuz ağı ya da VPN bağlantısını denetleyin.'),
    where: 'ag',
  },
});

/**
 * Walks the steps in order, each needing the result of the one before. Without an address no port
 * is sought, and without a port no connection is tried; such steps are unmeasured. So at most one
 * step fails, and the suggestion names the real cause.
 */
export async function diagnoseRemote(
  target: DiagnosisTarget,
  transport: Transport,
): Promise<Omit<RemoteDiagnosis, 'checkedAt'>> {
  const typed = splitServerText(target.host);
  // If the split finds no host, the text before the first backslash or comma serves, so that the
  // diagnosis still has a name to report on.
  const host = typed.host ?? bareHost(target.host.replace(/[\\,].*/s, ''));
  // Separately given instance and port fields win over those typed into the host text.
  const instance = target.instance ?? typed.instance;
  const [ad, address] = await findAddress(host, target.allowExternal);
  const [browser, port] = address
    ? await findPort(address, instance, target.port ?? typed.port, transport)
    : [NOT_REACHED, null];
  // The probe runs only when both address and port are known.
  const tcp =
    address && port ? tcpFindings(port)[await probeTcp(address, port, STEP_TIMEOUT_MS)] : NOT_REACHED;
  const findings = {
    ad,
    browser,
    tcp,
    giris: unmeasured('Kullanıcı adı ve parola bağlantı testiyle ölçülür.'),
  };
  // The finding is spread last so that its own place, as for a missing network route, overrides
  // the step's.
  const steps = STEPS.map((step): DiagnosisStep => ({ ...step, ...findings[step.code] }));
  // Compared with false, because null means unmeasured and isn't a failure.
  const failures = steps.filter((step) => step.passed === false);
  const [first] = failures;
  return {
    host,
    instance,
    address,
    resolvedPort: port,
    steps,
    suggestion: first
      ? `${DIAGNOSIS_WHERE_LABELS[first.where]} düzeltin (${first.label}): ${first.fix}`
      : null,
    summary: first
      ? `${failures.length} adım düzeltilmeli: ${failures.map(({ label }) => label).join(', ')}.`
      : `Ana makineye ağ yolu açık (${host} → ${address}, port ${port}); kimlik bağlantı testiyle ölçülür.`,
  };
}
