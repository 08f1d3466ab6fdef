/*
 * Gathers the payroll operations into one readonly tuple that keeps each contract's literal name.
 */
import { hesapContracts } from './hesap.ts';
import { sgkAylikContracts } from './sgk-aylik.ts';
import { sgkKayitContracts } from './sgk-kayitlar.ts';

export const bordroOperations = [...hesapContracts, ...sgkKayitContracts, ...sgkAylikContracts] as const;
