import { contracts } from '#shared/contracts/registry.ts';

/** What the program records without being asked through an operation. */
const OWN_ACTIONS: Readonly<Record<string, string>> = {
  'aktarim.tablo': 'Eski yedekten bir tablonun kayıtlarını aktarır',
  'auth.remember.iptal': 'Bilgisayarın hatırlanmasına son verir',
  'auth.remember.olustur': 'Bilgisayarı hatırlar',
  'yedek.denetimIziBirlestirme': 'Yedekteki denetim izini birleştirir',
  'bulgu.yaz': 'Bulguları yeniler',
  'rapor.scheduled.run': 'Zamanlanmış raporu üretir',
  'paylasim.zamanlanmisEposta': 'Zamanlanmış raporu e-postayla gönderir',
};
/** An operation may add how it ended: "auth.login.hata". */
const OUTCOMES: Readonly<Record<string, string>> = {
  hata: 'başarısız',
  bekleme: 'bekleme süresinde',
  ikinci_adim: 'ikinci adım',
};

/** What a row of the trail did, in the first words of its operation's description. */
export function auditActionLabel(action: string): string {
  const [namespace, operation, outcome] = action.split('.');
  const description = contracts[`${namespace}.${operation}`]?.description;
  const clause = description?.split(/[;:]|(?<=r)\.(?: |$)/)[0];
  const label = OWN_ACTIONS[action] ?? clause ?? 'Programın kendi işlemi';
  const ending = OUTCOMES[outcome ?? ''];
  return ending ? `${label} (${ending})` : label;
}
