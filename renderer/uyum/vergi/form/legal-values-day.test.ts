import { expect, test } from 'vitest';
import { CALENDAR_YEARS } from '#shared/sirket/periods/fiscal-year.ts';
import type { YazilanGirdi } from '#shared/vergi/requests.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import { TOOL_FORMS } from '../araclar/forms.ts';
import { formValues } from '../use-calculation.ts';
import { shownValues } from './fields.ts';
import { legalValuesDay } from './legal-values-day.ts';

const balance = (bitis: string) => ({ baslangic: '2025-01-01', bitis, bakiyeMinor: 100 });
const dayOf = <Arac extends VergiAraci>(arac: Arac, girdi: Partial<YazilanGirdi<Arac>>) =>
  legalValuesDay(
    shownValues(
      TOOL_FORMS[arac].fields,
      formValues(arac, TOOL_FORMS[arac].blank(2025, '2025-05-05', '2025-05', '2025-12-31'), girdi),
    ),
    CALENDAR_YEARS,
  );

test('the legal values below a form are those of its own day', () => {
  expect([
    dayOf('kurumlar', {}),
    dayOf('damga', { hesapTarihi: '2026-12-27' }),
    dayOf('kdv', { mod: 'donem', donem: '2026-02' }),
    // The month of a monthly refund stays behind the field of a yearly one.
    dayOf('kdvIade', { tur: 'indirimliOran', donem: '2024' }),
    dayOf('adat', { donemler: [balance('2026-06-30'), balance('2025-12-31')] }),
    dayOf('adat', { kaynak: 'muavin', muavin: { yil: 2024, hesapGrubu: '131' } }),
  ]).toEqual(['2025-12-31', '2026-12-27', '2026-02-28', '2024-12-31', '2026-06-30', '2024-12-31']);
});
