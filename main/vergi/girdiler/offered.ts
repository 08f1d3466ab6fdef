// What the records give for the input of a tax tool: the amounts that its form is offered.
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import type { Steps } from '#shared/data/steps.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { Basis } from '#shared/money/settled.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import type { VergiGirdisi, VergiHesapIstegi } from '#shared/vergi/requests.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { incentiveCertificates } from '../../db/schema/index.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { analizDegerleri } from './analysis.ts';
import { DEVREDEN_KDV, otherRefunds } from './saved.ts';
import { type Asked, DONEM_KARI, suggestionsOf } from './suggestions.ts';
import { yearlyCarry } from './yearly-refund.ts';

/** No form asks for them: whatever they are, a refund has taken them into account. */
const DIGER_IADELER = 'aynı beyannamede istenen öteki iadeler';
const DEVRETMEYEN_AY = 'KDV’nin devretmediği son ay';
/** Every saved refund has kept it since a year's months are reckoned. */
export const EN_DUSUK_DEVREDEN = 'iadenin istendiği aya kadarki en düşük devreden KDV';
export const BILINMIYOR = 'bilinmiyor';
const SONUNDA_DEVREDEN = ' sonunda devreden KDV';
export const isTakenAnyway = (name: string): boolean =>
  [DIGER_IADELER, DEVRETMEYEN_AY, EN_DUSUK_DEVREDEN].includes(name) || name.endsWith(SONUNDA_DEVREDEN);

export interface OfferedAmount {
  /** By which a saved calculation remembers it. */
  name: string;
  /** The form's amount that it fills, where that bears its name. */
  key: string | null;
  tutar: string;
  /** Why it isn't certain. */
  kusur: string | null;
}

/** What the calculation's own form has asked for. */
function askedBy({ arac, girdi }: VergiHesapIstegi): Pick<Asked, 'arac' | 'yil' | 'donem' | 'ceyrekler'> {
  const yil = 'yil' in girdi ? girdi.yil : null;
  if (arac === 'kdv') return { arac, yil, donem: girdi.mod === 'donem' ? girdi.donem : null };
  if (arac === 'kdvIade') return { arac, yil, donem: girdi.donem };
  const quarter = arac === 'indirimliKv' && Number(girdi.donem.split('-Q')[1]);
  if (quarter) return { arac, yil, donem: null, ceyrekler: [quarter] };
  const ceyrekler = arac === 'geciciVergi' ? girdi.donemler.map(({ donem }) => donem) : undefined;
  return { arac, yil, donem: null, ceyrekler };
}

/** Those of a provisional period go into one field of its row. */
const ONE_FIELD: readonly string[] = ['arge', 'teknokent', 'istirak'];
const fieldOf = (key: string): string =>
  ONE_FIELD.includes(key) ? 'asgaridenDusulebilir' : (key.split('.')[0] ?? key);

const ofFigure = (name: string, key: string | null, { value, status, note }: FigureDto): OfferedAmount => ({
  name,
  key,
  tutar: formatTRY(value),
  kusur: status === 'kesin' ? null : (note ?? null),
});

const ofMinor = (name: string, key: string, minor: number, kusur: string | null = null): OfferedAmount => ({
  name,
  key,
  tutar: formatTRY(fromMinor(minor)),
  kusur,
});

function amountsOf(
  { alanlar = [], defterKazanci: book, oncekiKdv, iliskiliAdaylari = [] }: Partial<VergiOnerileri>,
  yil: number | null | undefined,
): OfferedAmount[] {
  return [
    ...alanlar
      .filter(({ figure }) => figure.unit !== 'adet')
      // Closing the year moves the same profit to 690.
      .map(({ key, label, figure }) => ofFigure(key === 'h690' ? DONEM_KARI : label, fieldOf(key), figure)),
    ...iliskiliAdaylari.flatMap(({ ad, hesap, bakiye }) =>
      bakiye ? ofFigure(`${hesap} ${ad}`, null, bakiye) : [],
    ),
    ...(book
      ? [
          ofFigure(`${yil} hesap özetindeki kazanç`, null, book.kazanc),
          ofMinor(`${yil} hesap özetindeki stopaj`, 'stopaj', book.stopajMinor),
        ]
      : []),
    ...(oncekiKdv
      ? [ofMinor(DEVREDEN_KDV, 'oncekiDonemDevreden', oncekiKdv.devredenMinor, oncekiKdv.kusur)]
      : []),
  ];
}

interface Offered {
  /** The analysis from which some of the amounts come. */
  runId: string | null;
  /** Why that analysis may say otherwise by now: its books were corrected, or later ones wait. */
  awaited: string | null;
  /** Its trial balance has no income statement left. */
  isClosed: boolean;
  amounts: readonly OfferedAmount[];
}

/** A revision changes what a projection took from the certificate. */
function planOf(db: Db, { oranKaynagi, belgeId }: VergiGirdisi<'tesvik'>): OfferedAmount[] {
  const certificate = oranKaynagi === 'belge' && belgeId && findById({ db }, incentiveCertificates, belgeId);
  return certificate
    ? [ofMinor('belgedeki yatırım tutarı', 'sabitYatirim', certificate.investmentMinor)]
    : [];
}

const knownOffers = knownUntilWritten<Offered>();

export function* offeredAmounts(
  db: Db,
  asked: Pick<Asked, 'companyId' | 'periodId'>,
  istek: VergiHesapIstegi,
  today: string,
  savedId?: string,
): Steps<Offered> {
  const offers = yield* offersOf(db, asked, istek, today);
  if (istek.arac === 'tesvik') return { ...offers, amounts: [...offers.amounts, ...planOf(db, istek.girdi)] };
  if (istek.arac !== 'kdvIade') return offers;
  const { companyId } = asked;
  const { devredenAylar, enDusukDevreden } = yearlyCarry(db, companyId, inLira(istek.girdi));
  const devretmeyenAy = devredenAylar.findLast(({ buIadeye }) => buIadeye?.isZero())?.ay;
  const facts: Basis = {
    ...Object.fromEntries(
      devredenAylar.map(({ ay, devreden }) => [
        formatMonth(ay) + SONUNDA_DEVREDEN,
        devreden ? formatTRY(devreden) : BILINMIYOR,
      ]),
    ),
    [DIGER_IADELER]: formatTRY(otherRefunds(db, companyId, istek.girdi, savedId)),
    [DEVRETMEYEN_AY]: devretmeyenAy ? formatMonth(devretmeyenAy) : 'yok',
    [EN_DUSUK_DEVREDEN]: enDusukDevreden ? formatTRY(enDusukDevreden) : BILINMIYOR,
  };
  return {
    ...offers,
    amounts: [
      ...offers.amounts,
      ...Object.entries(facts).map(([name, tutar]) => ({ name, key: null, tutar, kusur: null })),
    ],
  };
}

function* offersOf(
  db: Db,
  { companyId, periodId }: Pick<Asked, 'companyId' | 'periodId'>,
  istek: VergiHesapIstegi,
  today: string,
): Steps<Offered> {
  const asked: Asked = { ...askedBy(istek), companyId, periodId };
  const known = knownOffers(db);
  const key = JSON.stringify([asked, today]);
  const before = known.get(key);
  if (before) return before;
  const scope = { all: false, ids: new Set([companyId]) };
  const found = yield* suggestionsOf(asked, { db, scope, today });
  const run = found.run ? completedRunRef(db, found.run.id) : undefined;
  const runId = run?.id ?? null;
  const offers = {
    runId,
    awaited: run ? outdatedByBooks(db, { ...run, companyId }) : null,
    isClosed: runId !== null && analizDegerleri(db, companyId, runId)?.ticariBilancoKari === null,
    amounts: amountsOf(found, asked.yil),
  };
  known.set(key, offers);
  return offers;
}
