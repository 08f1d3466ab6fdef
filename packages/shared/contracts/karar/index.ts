import { hesapContracts } from './hesap.ts';
import { trialToolContracts } from './trial-tools.ts';

export const kararOperations = [...hesapContracts, ...trialToolContracts] as const;
