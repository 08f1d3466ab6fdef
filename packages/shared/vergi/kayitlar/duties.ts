// The entries of the stamp duty and the motor-vehicle tax.
import type { DamgaInput } from '../damga/input.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import type { MtvInput } from '../mtv/input.ts';
import { bilgiMaddesi, borcAlacak, buildJournal } from '../yevmiye/build.ts';
import { chosen } from '../yevmiye/choices.ts';
import { JOURNAL_BASIS } from '../yevmiye/texts.ts';
import { kalem, ODENDIGINDE_360 } from './shared.ts';

/**
 * Wages end in an information item without amounts; any other paper gets one entry that debits the
 * chosen expense account and credits 360 with the total duty.
 */
export function damgaYevmiyesi(
  sonuc: VergiSonuc,
  { hesapTarihi, kagitKodu }: Pick<DamgaInput, 'hesapTarihi' | 'kagitKodu'>,
) {
  const basis = JOURNAL_BASIS.damga;
  // The employee bears it: the payroll's entry takes it off his wage.
  if (kagitKodu === 'UCRET')
    return buildJournal([
      bilgiMaddesi({
        key: 'damga-bilgi',
        title: 'Ayrı kayıt gerekmez',
        description:
          'Ücretin damga vergisi çalışandan kesilir ve bordro kaydında yer alır; işletmenin gideri değildir.',
        basis,
      }),
    ]);
  return buildJournal([
    {
      key: 'damga-tahakkuk',
      title: 'Damga vergisi tahakkuku',
      description: 'Kâğıda ait damga vergisi gider olarak kaydedildi.',
      date: hesapTarihi,
      basis,
      assumptions: [
        'Sözleşmede damga vergisi taraflar arasında paylaşılıyorsa yalnız işletmenin payını gider yazın; karşı tarafın payını ondan alınacak tutar olarak 136 hesabında izleyin.',
        'Ücret bordrolarındaki damga vergisi çalışandan kesilir ve bordro kaydında yer alır.',
        ODENDIGINDE_360,
      ],
      choices: ['giderYeri'],
      // The lines are a function because the debit account is unknown until giderYeri is chosen;
      // the amount doesn't depend on the choice.
      lines: (selections) =>
        borcAlacak(
          chosen(selections, 'giderYeri'),
          '360',
          kalem(sonuc, 'toplamVergi', 'Toplam damga vergisi'),
        ),
    },
  ]);
}

/**
 * Both the deductible and the non-deductible entry show these notes, so a change here reaches
 * both.
 */
const MTV_NOTES = [
  'MTV yılda iki eşit taksitte ödenir; her taksit ödeme ayında ayrı kaydedilebilir.',
  ODENDIGINDE_360,
];

/**
 * There are three outcomes, tested in this order: a zero tax gives an information item, a land
 * vehicle of tur 'karaTasiti' gives one ordinary expense entry, and other vehicles give an entry
 * for a non-deductible expense with an optional off-balance record. The zero test comes first
 * because it holds for each kind of vehicle.
 */
export function mtvYevmiyesi(sonuc: VergiSonuc, { tur, tarih }: Pick<MtvInput, 'tur'> & { tarih: string }) {
  const vergi = kalem(sonuc, 'yillikVergi', 'Yıllık MTV');
  const common = { date: tarih, basis: JOURNAL_BASIS.mtv };
  // Only a known zero stops here. A missing value makes this test undefined, so the entry is still
  // proposed with its amount missing instead of claiming that no tax is due.
  if (vergi.value?.isZero())
    return buildJournal([
      bilgiMaddesi({
        key: 'mtv-bilgi',
        title: 'Kayıt gerekmez',
        description:
          'Taşıt bu hesap yılında motorlu taşıtlar vergisinden istisna olduğu için tahakkuk kaydı gerekmez.',
        basis: common.basis,
      }),
    ]);
  // Only the tax of tariff (II) is deductible (MTVK md. 14).
  if (tur === 'karaTasiti')
    return buildJournal([
      {
        ...common,
        key: 'mtv-tahakkuk',
        title: 'Motorlu taşıtlar vergisi tahakkuku',
        description: 'Yıllık motorlu taşıtlar vergisi gider olarak kaydedildi.',
        assumptions: MTV_NOTES,
        choices: ['giderYeri'],
        lines: (selections) => borcAlacak(chosen(selections, 'giderYeri'), '360', vergi),
      },
    ]);
  // Both entries below offer kkegIzleme and must read it alike, since the second completes the
  // first only under 'nazim'.
  return buildJournal([
    {
      ...common,
      key: 'mtv-tahakkuk',
      title: 'Motorlu taşıtlar vergisi tahakkuku (kanunen kabul edilmeyen gider)',
      description:
        'Taşıtın yıllık motorlu taşıtlar vergisi kaydedildi; tutar kanunen kabul edilmeyen gider olarak izlenir.',
      assumptions: [
        tur === 'havaTasiti'
          ? '(IV) sayılı tarifedeki uçak ve helikopterlerin vergisi gider yazılamaz (MTVK md. 14). Ticari maksatla kullanılanlar ile kiralama işletmesinin kiraya verdikleri bunun dışındadır: onların vergisini gider hesabına yazın.'
          : '(I) ve (I/A) sayılı tarifedeki taşıtların vergisi gider yazılamaz (MTVK md. 14). Yalnız taşıt kiralama işletmesinin kiraya verdiği taşıtlar bunun dışındadır: onların vergisini gider hesabına yazın.',
        ...MTV_NOTES,
      ],
      choices: ['kkegIzleme', 'giderYeri'],
      // For a tax of 1.000, 'nazim' debits 1.000 to the chosen expense account, and the next entry
      // tracks the same 1.000 in 950 and 951. Any other choice debits 689, which already marks the
      // amount as non-deductible, so giderYeri then has no effect.
      lines: (selections) =>
        borcAlacak(selections.kkegIzleme === 'nazim' ? chosen(selections, 'giderYeri') : '689', '360', vergi),
    },
    {
      ...common,
      key: 'mtv-nazim',
      title: 'KKEG nazım hesap izlemesi',
      description: 'Gider yazılamayan MTV nazım hesaplarda izlenmek üzere kaydedildi.',
      choices: ['kkegIzleme'],
      // Without 'nazim' there are no lines, because 689 already sets the amount apart and a second
      // record would track it twice.
      lines: ({ kkegIzleme }) => (kkegIzleme === 'nazim' ? borcAlacak('950', '951', vergi) : []),
    },
  ]);
}
