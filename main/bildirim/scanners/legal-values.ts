/*
 * Counts the legal values that are due on the local day of the scan and keeps a single alert for
 * all of them, with the count text as its title.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { dueValues } from '../../parametre/ledger/due-values.ts';
import { dueText } from '../../parametre/ledger/health-check.ts';
import type { AlertScanner } from '../alert-service.ts';
import { toggleAlert } from '../raise.ts';

/** Tells once how many legal values wait for somebody; the ledger's check names them. */
export const legalValueAlertScanner = (): AlertScanner => ({
  id: 'yasal-degerler',
  title: 'Yasal değerlerin süreleri',
  scan(repo, now) {
    const values = dueValues(repo.db, localDateIso(now));
    const due = dueText(values);
    // An empty text means that nothing is due, which closes the alert. The codes go into the
    // causes so that refreshAlert notices a change of values even where the title stays the same.
    return toggleAlert(
      repo,
      due !== '',
      {
        kind: 'parametre_paketi',
        entityTable: 'legal_parameters',
        entityId: 'kontrol',
        severity: 'uyari',
        title: `${due[0]?.toLocaleUpperCase('tr') ?? ''}${due.slice(1)}`,
        body: 'Bunları kullanan hesaplar eksik ya da yanlış sonuç verir. Parametreler ekranının Kontrol sekmesi hepsini kodlarıyla sayar.',
        causes: [...values.ended, ...values.differing].map(({ code }) => code).join(' '),
      },
      'Süresi dolan ya da resmîsinden farklı yasal değer kalmadı.',
    );
  },
});
