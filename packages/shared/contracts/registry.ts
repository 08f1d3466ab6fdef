/*
 * Joins the operation lists of the domains into one, from which both the lookup by name at run
 * time and the types of the callers are derived. A domain's operations become known to both by
 * their spread into allContracts. The lookup is built once, when the module loads, and the types
 * follow the same list, so neither needs an entry of its own.
 */
import type { z } from 'zod';
import { analizOperations } from './analiz/index.ts';
import { bankaOperations } from './banka/index.ts';
import { belgeOperations } from './belge/index.ts';
import { beyannameOperations } from './beyanname/index.ts';
import { bildirimOperations } from './bildirim/index.ts';
import { bordroOperations } from './bordro/index.ts';
import type { ProcedureContract } from './define.ts';
import { denetimOperations } from './denetim/index.ts';
import { kapanisOperations } from './kapanis/index.ts';
import { kararOperations } from './karar/index.ts';
import { karsilastirmaOperations } from './karsilastirma/index.ts';
import { kaynakOperations } from './kaynak/index.ts';
import { kurOperations } from './kur/index.ts';
import { mevzuatOperations } from './mevzuat/index.ts';
import { musteriOperations } from './musteri/index.ts';
import { nakitOperations } from './nakit/index.ts';
import { nakitplanOperations } from './nakitplan/index.ts';
import { oranOperations } from './oran/index.ts';
import { ozetOperations } from './ozet/index.ts';
import { parametreOperations } from './parametre/index.ts';
import { raporOperations } from './rapor/index.ts';
import { sirketOperations } from './sirket/index.ts';
import { takvimOperations } from './takvim/index.ts';
import { tesvikOperations } from './tesvik/index.ts';
import { usersOperations } from './users/index.ts';
import { uyumOperations } from './uyum/index.ts';
import { vergiOperations } from './vergi/index.ts';
import { yedekOperations } from './yedek/index.ts';
import { yonetimOperations } from './yonetim/index.ts';

/** Every operation of the program, one line for each domain, in alphabetical order. */
export const allContracts = [
  ...analizOperations,
  ...bankaOperations,
  ...belgeOperations,
  ...beyannameOperations,
  ...bildirimOperations,
  ...bordroOperations,
  ...denetimOperations,
  ...kapanisOperations,
  ...kararOperations,
  ...karsilastirmaOperations,
  ...kaynakOperations,
  ...kurOperations,
  ...mevzuatOperations,
  ...musteriOperations,
  ...nakitOperations,
  ...nakitplanOperations,
  ...oranOperations,
  ...ozetOperations,
  ...parametreOperations,
  ...raporOperations,
  ...sirketOperations,
  ...takvimOperations,
  ...tesvikOperations,
  ...usersOperations,
  ...uyumOperations,
  ...vergiOperations,
  ...yedekOperations,
  ...yonetimOperations,
] as const;

/**
 * Turns a list into a lookup by contract name. A name met a second time throws, since the later
 * contract would otherwise silently take the place of the earlier one.
 */
export function buildRegistry<C extends ProcedureContract>(list: readonly C[]): Readonly<Record<string, C>> {
  const registry: Record<string, C> = {};
  for (const contract of list) {
    if (registry[contract.name]) throw new Error(`İki sözleşme aynı adı taşıyor: ${contract.name}`);
    registry[contract.name] = contract;
  }
  return registry;
}

/**
 * Runs on import, so a repeated name stops the program at load and not at the first call. Its
 * entries have the general contract type; the exact input and output of an operation come from the
 * types below.
 */
export const contracts = buildRegistry<ProcedureContract>(allContracts);

/**
 * The union of all contracts in the list, each with its own type.
 */
type Contract = (typeof allContracts)[number];
/**
 * Keys each member of the union by its own name, so a name leads to one contract's input and
 * output. Two contracts of the same name would merge into a union here without an error;
 * buildRegistry is what refuses them.
 */
type ContractByName = { [C in Contract as C['name']]: C };

export type OperationName = keyof ContractByName;
/** What a caller sends: fields with a default may be left out. */
export type OperationInput<Name extends OperationName> = z.input<ContractByName[Name]['input']>;
/** What a caller gets back. */
export type OperationOutput<Name extends OperationName> = z.output<ContractByName[Name]['output']>;
