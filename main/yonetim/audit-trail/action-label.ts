/*
 * Turns the action code of an audit entry into Turkish text for people. The sentence comes from
 * the program's own table or, failing that, from the description of the matching contract. One
 * exported function gives that sentence with its outcome in brackets; the other tells what
 * happened to a single record, using its JSON before and after, and falls back to the first when
 * it can't.
 */
import { z } from 'zod';
import { contracts } from '#shared/contracts/registry.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { AuditRow } from '../../db/audit/chain.ts';
import { doneText } from './done-text.ts';

/** What the program records without being asked through an operation. */
const OWN_ACTIONS: Readonly<Record<string, string>> = {
  'aktarim.tablo': 'Eski yedekten bir tablonun kayıtlarını aktarır',
  'auth.remember.iptal': 'Bilgisayarın hatırlanmasına son verir',
  'auth.remember.olustur': 'Bilgisayarı hatırlar',
  'yedek.denetimIziBirlestirme': 'Yedekteki denetim izini birleştirir',
  'yedek.onarim': 'Bozulan veri dosyasını onarır',
  'bulgu.yaz': 'Bulguları yeniler',
  'rapor.scheduled.run': 'Zamanlanmış raporu üretir',
  'paylasim.zamanlanmisEposta': 'Zamanlanmış raporu e-postayla gönderir',
};
/** An operation may add how it ended: "auth.login.hata". */
const OUTCOMES: Readonly<Record<string, { beside: string; alone: string }>> = {
  hata: { beside: 'başarısız', alone: 'Başarısız deneme' },
  bekleme: { beside: 'bekleme süresinde', alone: 'Bekleme süresinde deneme' },
  ikinci_adim: { beside: 'ikinci adım', alone: 'İkinci adıma geçildi' },
};

/**
 * The outcome is the third part of the code: "auth.login.hata" gives "hata". With two parts the
 * lookup finds nothing.
 */
const outcomeOf = (action: string) => OUTCOMES[action.split('.')[2] ?? ''];

function sentenceOf(action: string): string | undefined {
  // A third part is ignored for the contract, so "auth.login.hata" is described by "auth.login";
  // OWN_ACTIONS is looked up by the whole code and wins.
  const [namespace, operation] = action.split('.');
  const description = contracts[`${namespace}.${operation}`]?.description;
  // Keeps the text up to the first semicolon, colon or sentence end. A full stop counts just after
  // an "r", as in "ekler. ", so one in "A.Ş. " doesn't cut the sentence short.
  return OWN_ACTIONS[action] ?? description?.split(/[;:]|(?<=r)\.(?: |$)/)[0];
}

/** What an operation does, in the first words of its description. */
export function auditActionLabel(action: string): string {
  const label = sentenceOf(action) ?? 'Programın kendi işlemi';
  const outcome = outcomeOf(action);
  return outcome ? `${label} (${outcome.beside})` : label;
}

const withStatus = z.object({ status: z.string() });

function statusIn(json: string | null): string | null {
  // Spares parsing when the word isn't there at all. A status nested deeper gets past this test
  // but not the schema, which looks at the top level, and so gives null too.
  if (!json?.includes('"status"')) return null;
  return withStatus.safeParse(parseJson(json)).data?.status ?? null;
}

/** What was done to the record of a row: "Düzeltildi". A row that names no record keeps the whole sentence. */
export function auditRowLabel({
  action,
  entityTable,
  beforeJson,
  afterJson,
}: Pick<AuditRow, 'action' | 'entityTable' | 'beforeJson' | 'afterJson'>): string {
  const sentence = sentenceOf(action);
  if (!entityTable || !sentence) return auditActionLabel(action);
  const [from, to] = [statusIn(beforeJson), statusIn(afterJson)];
  // The outcome goes first, because a failed attempt must not be told as done. A status counts as
  // changed only when both sides have one and they differ, so a newly created record passes null.
  return (
    outcomeOf(action)?.alone ??
    doneText(sentence, {
      existed: beforeJson !== null,
      status: from && to && from !== to ? { from, to } : null,
    }) ??
    auditActionLabel(action)
  );
}
