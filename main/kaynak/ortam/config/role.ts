// Whether this computer is the main machine or a terminal, by what its accounting program has been told.
import { hostname, networkInterfaces } from 'node:os';
import type { LocalSqlInstance, RoleDetection } from '#shared/contracts/kaynak/ortam.ts';
import { isThisMachine } from '#shared/kaynak/ortam/server-names.ts';
import { type Computer, THIS_COMPUTER } from './computer.ts';
import { readGmsClientConfig } from './gms.ts';
import { readZirveClientConfig } from './zirve.ts';

type Configs = Pick<RoleDetection, 'zirve' | 'gms'>;
type Sign = Pick<RoleDetection, 'role' | 'mainHost'> & { sentence: string };

/** The strongest sign decides; all of them are shown. */
function detectRole(
  { zirve, gms }: Configs,
  instances: readonly LocalSqlInstance[],
  isHere: (host: string) => boolean,
) {
  // The order in which signs are added is their strength: the host in a settings file, then the
  // kind of installation, the network drive and last a local instance.
  const signs: Sign[] = [];
  // A main machine has no mainHost, and a terminal has one only if the sign names it.
  const note = (here: boolean, sentence: string, host: string | null = null) =>
    signs.push({ role: here ? 'ana_makine' : 'terminal', mainHost: here ? null : host, sentence });
  for (const [program, config] of [
    ['Zirve', zirve],
    ['GMS.NET', gms],
  ] as const) {
    // A program that isn't found, or whose settings name no host, says nothing about the role
    // here.
    if (!config?.host) continue;
    const here = isHere(config.host);
    const place = here ? 'bu bilgisayarda' : 'başka bir bilgisayarda';
    note(
      here,
      `${program} ayar dosyasına göre (${config.evidencePath}) SQL Server ${place}: ${config.host}.`,
      config.host,
    );
  }
  // null means that the kind of installation isn't known. false is a sign of its own, for a
  // terminal, so a plain truth test would lose it.
  if (zirve && zirve.isServer !== null)
    note(zirve.isServer, `Zirve bu bilgisayara ${zirve.isServer ? 'sunucu' : 'terminal'} olarak kurulmuş.`);
  if (gms?.driveKind === 'ag') note(false, 'GMS.NET ayarlarını bir ağ sürücüsünden okuyor.');
  // An instance can only speak for the main machine. Coming last, it doesn't overrule settings
  // that name another host: the role stays terminal, and both sentences are shown.
  for (const { name, hint } of instances)
    if (hint) note(true, `Bu bilgisayarda muhasebe programının SQL Server örneği kurulu: ${name}.`);
  const [first] = signs;
  return {
    role: first?.role ?? 'bilinmiyor',
    mainHost: first?.mainHost ?? null,
    evidence: first
      ? signs.map(({ sentence }) => sentence)
      : ['Bu bilgisayarda muhasebe programının sunucusunu gösteren bir ayar bulunamadı.'],
  };
}

const ownAddresses = () =>
  Object.values(networkInterfaces()).flatMap((addresses = []) => addresses.map(({ address }) => address));

export interface ProgramConfigReader {
  detect(instances: readonly LocalSqlInstance[]): Promise<Omit<RoleDetection, 'confirmed'>>;
}

interface Options {
  deps?: Computer;
  machineName?: string;
  localAddresses?: () => string[];
  now?: () => Date;
}

/**
 * The defaults build on each other from left to right: machineName reads deps, so deps has to come
 * first.
 */
export const createProgramConfigReader = ({
  deps = THIS_COMPUTER,
  machineName = deps.env.COMPUTERNAME || hostname(),
  localAddresses = ownAddresses,
  now = () => new Date(),
}: Options = {}): ProgramConfigReader => ({
  async detect(instances) {
    // A failure in reading one program's settings counts as not found and doesn't stop the
    // other's.
    const [zirve, gms] = await Promise.all([
      readZirveClientConfig(deps).catch(() => null),
      readGmsClientConfig(deps).catch(() => null),
    ]);
    // The addresses are fetched at each comparison, so a network change after the reader was
    // created is taken into account.
    const isHere = (host: string) => isThisMachine(host, machineName, localAddresses());
    return { ...detectRole({ zirve, gms }, instances, isHere), zirve, gms, checkedAt: now().toISOString() };
  },
});
