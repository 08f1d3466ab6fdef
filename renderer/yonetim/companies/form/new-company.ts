/*
 * Turns the three fields of the quick form into a full company input, and words the warnings and
 * book type errors around it. Defaults, a generated code and the suggested book type are merged
 * with what was typed and go through the shared schema, whose messages for title and number are
 * mapped back to the form's fields. Errors hold the input back, while a likeness to a known
 * company only yields text.
 */
import { type Company, type CompanyInput, companyInputSchema } from '#shared/contracts/sirket/companies.ts';
import {
  BALANCE_SHEET_REQUIRED_MESSAGE,
  BOOK_TYPE_LABELS,
  type BookType,
  mustKeepBalanceSheet,
  suggestedBookTypeFor,
} from '#shared/sirket/companies/book-types.ts';
import { type CompanyType, NEW_COMPANY } from '#shared/sirket/companies/company-types.ts';
import {
  bareNumber,
  taxNumberKind,
  vergiKimlikSaglamasiGecerli,
} from '#shared/sirket/companies/tax-number.ts';
import { partyKey } from '#shared/text/party-key.ts';
import { uretSirketKodu } from './company-code.ts';

/** The quick form: a title, a number and a kind are enough to open a company. */
export interface YeniSirketFormu {
  ad: string;
  vkn: string;
  tur: CompanyType | '';
}

export const BOS_YENI_SIRKET: YeniSirketFormu = { ad: '', vkn: '', tur: '' };

/**
 * `girdi` is null whenever `hatalar` has an entry. It can also be null with no entry, when the
 * schema refuses a field that the form does not show, so test `girdi` before saving.
 */
interface YeniSirketGirdisi {
  hatalar: Partial<Record<keyof YeniSirketFormu, string>>;
  girdi: CompanyInput | null;
}

export function yeniSirketGirdisi(
  { ad, vkn, tur }: YeniSirketFormu,
  mevcutKodlar: Iterable<string>,
): YeniSirketGirdisi {
  const name = ad.trim();
  const taxNo = bareNumber(vkn);
  const hatalar: YeniSirketGirdisi['hatalar'] = tur ? {} : { tur: 'Şirket türünü seçin.' };
  // Without a kind the last spread adds nothing. The check still runs, so faults in title and
  // number are reported together with the missing kind.
  const checked = companyInputSchema.safeParse({
    ...NEW_COMPANY,
    code: uretSirketKodu(name, mevcutKodlar),
    name,
    taxNo,
    ...(tur && { companyType: tur, bookType: suggestedBookTypeFor(tur) ?? undefined }),
  });
  // The check digit is tried only after the schema has passed: '12' gets the schema's message
  // alone, and an empty number skips the test.
  if (!checked.success) {
    const issueOn = (field: string) => checked.error.issues.find(({ path }) => path[0] === field)?.message;
    const [adHatasi, vknHatasi] = [issueOn('name'), issueOn('taxNo')];
    if (adHatasi) hatalar.ad = adHatasi;
    if (vknHatasi) hatalar.vkn = vknHatasi;
  } else if (taxNo && !vergiKimlikSaglamasiGecerli(taxNo))
    hatalar.vkn = `${taxNumberKind(taxNo)} numarasının sağlama basamağı tutmuyor; numarayı kontrol edin.`;
  const girdi = checked.success && !Object.keys(hatalar).length ? checked.data : null;
  return { hatalar, girdi };
}

type KnownCompany = Pick<Company, 'name' | 'code' | 'taxNo' | 'status'>;

const companyNames = (companies: readonly KnownCompany[]) =>
  companies
    .map(({ name, code, status }) => `${name} (${code}${status === 'arsiv' ? ', arşivde' : ''})`)
    .join(', ');

/** Warns of a company that may be there already; the user decides. */
export function benzerSirketUyarilari(form: YeniSirketFormu, mevcut: readonly KnownCompany[]): string[] {
  const unvan = partyKey(form.ad);
  const vkn = bareNumber(form.vkn);
  // A key under two characters matches nothing; otherwise a blank title would equal the key of any
  // name that also reduces to nothing.
  const sameTitle = unvan.length < 2 ? [] : mevcut.filter(({ name }) => partyKey(name) === unvan);
  // Only the typed number is stripped to its bare form; the known one is compared as stored. A
  // company alike in title and number is named in both warnings.
  const sameNumber = vkn ? mevcut.filter(({ taxNo }) => taxNo === vkn) : [];
  return [
    ...(sameTitle.length ? [`Aynı unvanla kayıtlı şirket var: ${companyNames(sameTitle)}.`] : []),
    ...(sameNumber.length
      ? [`Aynı vergi kimlik numarasıyla kayıtlı şirket var: ${companyNames(sameNumber)}.`]
      : []),
  ];
}

/**
 * Null means that the choice stands. 'LTD' with 'isletme' gives the balance sheet message, 'SAHIS'
 * with 'isletme' gives null, and an empty choice is answered first, whatever the kind.
 */
export function bookTypeError(companyType: CompanyType, bookType: BookType | ''): string | null {
  if (!bookType) {
    const suggested = suggestedBookTypeFor(companyType);
    return suggested
      ? `Defter türünü seçin. Bu şirket türünde öneri: ${BOOK_TYPE_LABELS[suggested]}.`
      : 'Defter türünü seçin; mükellefin vergi kaydındaki defter türünü işaretleyin.';
  }
  return bookType !== 'bilanco' && mustKeepBalanceSheet(companyType) ? BALANCE_SHEET_REQUIRED_MESSAGE : null;
}
