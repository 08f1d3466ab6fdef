import type { ToolEnvironment } from '../tools.ts';
import { createProgramConfigReader, type ProgramConfigReader } from './config/role.ts';
import { createLocalSqlEnvironment, type LocalSqlEnvironment } from './local/environment.ts';
import { createNetworkDiscovery, type NetworkDiscovery } from './network/discovery.ts';

/** All that is asked of this computer and its network while a source is set up. */
export type Ortam = LocalSqlEnvironment & NetworkDiscovery & ProgramConfigReader;

export const createOrtam = ({ localDb }: ToolEnvironment, now: () => Date): Ortam => ({
  ...createLocalSqlEnvironment({ localDb, now }),
  ...createNetworkDiscovery({ now }),
  ...createProgramConfigReader({ now }),
});
