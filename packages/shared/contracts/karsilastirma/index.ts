export { karsilastirmaContracts as karsilastirmaOperations } from './karsilastirma.ts';
