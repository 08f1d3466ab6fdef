/*
 * Lists the SQL Server instances of this computer and tells whether one of them can be reached
 * over the network. Both methods start from the instances in the registry: the scan adds setup and
 * service details to each, while the network check picks one by name and hands it to the readiness
 * checks. On other platforms, or when the instance isn't here, they answer with an explanatory
 * text and don't throw. Commands go through one runner, which can be replaced together with the
 * platform, clock and machine name.
 */
import { hostname } from 'node:os';
import type {
  EnvironmentCheck,
  LocalInstanceScan,
  LocalSqlInstance,
} from '#shared/contracts/kaynak/ortam.ts';
import {
  instanceHint,
  isDefaultInstance,
  localInstanceName,
  productName,
  serviceNameOf,
} from '#shared/kaynak/ortam/server-names.ts';
import { type Runner, runExe } from '#workers/sql/programs.ts';
import type { ToolEnvironment } from '../../tools.ts';
import { checkReadiness, emptyChecks } from './readiness.ts';
import {
  type RegisteredInstance,
  readKey,
  registeredInstances,
  serviceState,
  serviceStatusLabel,
} from './registry.ts';

/** Reads only, and connects to no server. */
export interface LocalSqlEnvironment {
  scanInstances(): Promise<LocalInstanceScan>;
  /** `server` is an instance's name, with or without this computer's in front. */
  checkNetwork(server: string): Promise<EnvironmentCheck[]>;
}

interface Options {
  run?: Runner;
  platform?: NodeJS.Platform;
  now?: () => Date;
  machineName?: string;
  localDb?: ToolEnvironment['localDb'];
}

const serverTextOf = (name: string) => (isDefaultInstance(name) ? 'localhost' : `localhost\\${name}`);

/**
 * Joins an instance's setup values with the state of its service. The "||" also passes over empty
 * registry data, so a blank Version gives way to PatchLevel and two blanks give null.
 */
async function describe(run: Runner, { name, key }: RegisteredInstance): Promise<LocalSqlInstance> {
  const setup = await readKey(run, `${key}\\Setup`);
  const version = setup.get('Version') || setup.get('PatchLevel') || null;
  const serviceName = serviceNameOf(name);
  const state = await serviceState(run, serviceName);
  return {
    name,
    server: serverTextOf(name),
    version,
    product: version && productName(version),
    edition: setup.get('Edition') || null,
    serviceName,
    running: state === 'RUNNING',
    serviceStatus: serviceStatusLabel(state),
    hint: instanceHint(name),
  };
}

/**
 * Defaults are worked out when the environment is created, so platform and machine name stay fixed
 * for its lifetime, while the clock is read at each scan.
 */
export const createLocalSqlEnvironment = ({
  run = runExe,
  platform = process.platform,
  now = () => new Date(),
  machineName = hostname(),
  localDb,
}: Options = {}): LocalSqlEnvironment => ({
  async scanInstances() {
    const scannedAt = now().toISOString();
    if (platform !== 'win32') {
      const note =
        'SQL Server örnek taraması yalnız Windows’ta yapılabilir. Sunucu adını ve örnek adını elle yazın.';
      return { platform: 'diger', instances: [], browserRunning: null, localDb: null, note, scannedAt };
    }
    const instances: LocalSqlInstance[] = [];
    // One instance after the other, so few command-line programs run at once and the list keeps
    // the registry's order.
    for (const instance of await registeredInstances(run)) instances.push(await describe(run, instance));
    // LocalDB is an extra: with no function for it, or when its promise rejects, the field is null
    // and the scan still succeeds.
    return {
      platform,
      instances,
      browserRunning: (await serviceState(run, 'SQLBrowser')) === 'RUNNING',
      localDb: (await localDb?.().catch(() => null)) ?? null,
      note: instances.length
        ? `${instances.length} SQL Server örneği bulundu (kayıt defteri ve Windows hizmetleri okundu; sunucuya bağlanılmadı).`
        : 'Bu bilgisayarda SQL Server örneği bulunamadı. Muhasebe programı başka bir bilgisayardaysa "Başka bilgisayarda" seçeneğiyle sunucu adını yazın.',
      scannedAt,
    };
  },
  // The first two exits come before any command is run. A server on another computer is told apart
  // first, so that its message appears on any platform.
  async checkNetwork(server) {
    const name = localInstanceName(server, machineName);
    if (!name) return emptyChecks('Sunucu başka bir bilgisayarda; bu ayar yalnız o bilgisayarda okunabilir.');
    if (platform !== 'win32') return emptyChecks('Bu ayar yalnız Windows’ta okunabilir.');
    // Instance names ignore case: "zrv2019exp" finds ZRV2019EXP.
    const found = (await registeredInstances(run)).find(
      (one) => one.name.toUpperCase() === name.toUpperCase(),
    );
    return found ? checkReadiness(run, found) : emptyChecks(`${name} örneği bu bilgisayarda bulunamadı.`);
  },
});
