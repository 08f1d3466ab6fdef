import { gorevContracts } from './gorev.ts';

export const takvimOperations = [...gorevContracts] as const;
