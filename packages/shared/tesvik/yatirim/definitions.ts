// What the incentive calculators rest on besides the rates and amounts of the parameter ledger.
import { type Defined, defined } from '../../money/defined.ts';
import { INCENTIVE_DEFINITIONS_VALID_FROM } from '../../vergi/tesvik/parameter-codes.ts';
import type { TesvikProgrami } from '../../vergi/tesvik-input.ts';

export const DECISION_BASIS =
  '9903 sayılı Yatırımlarda Devlet Yardımları Hakkında Karar (RG 30.05.2025/32915)';

export const KVK_32A_7555_BASIS =
  '5520 sayılı KVK md. 32/A (7555 sayılı Kanun md. 18 ile değişik; RG 24.07.2025/32965; 24.07.2025 ve sonrasında alınan belgeler)';

export const INCENTIVE_SCOPE_NOTE = defined(
  'Bu hesap 9903 sayılı Karar kapsamındaki belgeler içindir; 10 dönem sınırı 24.07.2025 ve sonrası belgelere uygulanır. Eski Karar belgelerinde belgedeki oran ve süre esastır.',
  `${DECISION_BASIS}; ${KVK_32A_7555_BASIS}.`,
  INCENTIVE_DEFINITIONS_VALID_FROM,
);

const ofDecision = <const Value>(value: Value, article: string) =>
  defined(value, `${DECISION_BASIS} ${article}.`, INCENTIVE_DEFINITIONS_VALID_FROM);

/** The higher the region, the more support. */
export const REGION_RANGE = ofDecision({ first: 1, last: 6 }, 'EK-2');
/** Up to this one the regions share the higher minimum investment. */
export const MIN_INVESTMENT_UPPER_REGION_LAST = ofDecision(2, 'md. 5/2');
export const HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE = ofDecision('İstanbul', 'md. 10/2');
export const HEDEF_INTEREST_SUPPORT_FIRST_REGION = ofDecision(4, 'md. 15/1');
/** The others have interest support only, and the employer's share by region. */
export const MACHINE_SUPPORT_PROGRAMS = ofDecision<readonly TesvikProgrami[]>(
  ['teknoloji', 'yerel', 'stratejik'],
  'md. 16/1',
);
export const EMPLOYER_SHARE_FIRST_REGION = ofDecision(2, 'md. 18/2 ve 22');
export const EMPLOYEE_SHARE_SUPPORT_REGION = ofDecision(6, 'md. 19');

export const RULE_BASIS = 'Zevra uygulama kuralı (yasal zorunluluk değildir)';
export const RULE_VALID_FROM = '2026-10-17';

/** A rule of the program's own, under the code by which a result names it. */
export const rule = <const Value>(
  code: string,
  value: Value,
  basis = RULE_BASIS,
  validFrom = RULE_VALID_FROM,
): Defined<Value> & { readonly code: string } => ({ code, ...defined(value, basis, validFrom) });

/** So long after its invoice a machine that isn't paid is pointed out. */
export const LIFECYCLE_UNPAID_INVOICE_DAYS = rule('TESVIK_ODENMEMIS_FATURA_GUN', 90);
