// Keeping an asset or replacing it: the yearly cost of each over its own life.

import { toMoney } from '../../money/decimal.ts';
import { formatNumber } from '../../text/display.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addTable,
  column,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyCell,
  moneyText,
  newOutput,
  rateText,
} from '../hesap/output.ts';
import { readMoney, readOptionalMoney, readRate } from '../hesap/readers.ts';
import type { HesapRow } from '../hesap/result.ts';
import { readPeriods } from './equivalence.ts';
import { equivalenceFactor } from './factors.ts';

type Input = HesapInputs['ee_yenileme'];

/**
 * Reads every field before deciding, so one attempt reports all the problems of an asset. The name
 * goes into each message because both assets share the same field labels.
 */
function readAsset(errors: string[], asset: Input['existing'], name: string, valueLabel: string) {
  const value = readMoney(errors, asset.valueMinor, `${name}: ${valueLabel}`);
  const running = readMoney(errors, asset.annualCostMinor, `${name}: yıllık işletme gideri`);
  const salvage = readOptionalMoney(errors, asset.salvageMinor, `${name}: hurda değeri`);
  const life = readPeriods(errors, asset.life, `${name}: ömür`);
  // Zero amounts pass, being Decimal objects, so an asset without running costs or salvage value
  // is accepted. The life cannot be zero, as its reader starts at 1.
  return value && running && salvage && life ? { name, valueLabel, value, running, salvage, life } : null;
}

export function replacementTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('ee_yenileme', env);
  const errors: string[] = [];
  const { currency } = input;
  const rate = readRate(errors, input.rate, 'Faiz oranı (i)');
  const existing = readAsset(errors, input.existing, 'Mevcut varlık', 'piyasa değeri');
  const challenger = readAsset(errors, input.challenger, 'Yeni varlık', 'alış bedeli');
  // Both assets have been read by now, so the failure lists the errors of the two together.
  if (!rate || !existing || !challenger) return failed(out, errors);

  const money = moneyText(currency);
  const rows: HesapRow[] = [];
  echo(out, { 'Faiz oranı (i)': rateText(rate) });
  // Returns the yearly cost and also writes the asset's echo, step and table row. It should run
  // once per asset, and the order of the calls is the order shown.
  const yearlyCost = ({ name, valueLabel, value, running, salvage, life }: typeof existing) => {
    // The first factor spreads today's value over the life; the second turns the salvage value,
    // received at the end, into a yearly amount.
    const [recovery, sinking] = [equivalenceFactor('P_A', rate, life), equivalenceFactor('F_A', rate, life)];
    // With a value of 1000, salvage of 100, a rate of 0.1 and a life of 2, this is 1000 × 0.576190
    // − 100 × 0.476190, about 528.57. Running costs of 50 bring the yearly cost to 578.57. The
    // conversion comes before that addition, so the capital and running cells add up to the total
    // in the same row.
    const capital = toMoney(value.times(recovery).minus(salvage.times(sinking)));
    const cost = capital.plus(running);
    echo(out, {
      [name]: `${valueLabel} ${money(value)} · yıllık gider ${money(running)} · hurda ${money(salvage)} · ${life} yıl`,
    });
    out.steps.push(
      `${name}: YEM = ${money(value)} × (A/P) ${formatNumber(recovery, 6)} − ${money(salvage)} × (A/F) ${formatNumber(sinking, 6)} + ${money(running)} = ${money(cost)}`,
    );
    rows.push({
      name,
      life,
      capital: moneyCell(capital),
      running: moneyCell(running),
      cost: moneyCell(cost),
    });
    return cost;
  };
  // Lives may differ, since each cost is already an amount per year. A life of 3 can be set
  // against one of 8 without repeating either asset.
  const [kept, replaced] = [yearlyCost(existing), yearlyCost(challenger)];
  // Positive when replacing is cheaper: 700 for keeping and 650 for replacing give 50. The
  // headline figure and the verdict both rely on this sign.
  const saving = kept.minus(replaced);

  const add = figureWriter(out, currency, [inputSource('yenileme', 'Girilen varlıklar ve oran')]);
  add.money('fark', 'Yenilemenin yıllık kazancı', saving, 'Eksiyse mevcut varlık daha ucuzdur.');
  add.money('mevcut', 'Mevcut varlık: yıllık eşdeğer maliyet', kept);
  add.money('yeni', 'Yeni varlık: yıllık eşdeğer maliyet', replaced);
  // Equal costs would also select the second wording, but the table note tests for zero first and
  // then leaves the verdict out.
  const verdict = saving.greaterThan(0) ? 'Yenilemek' : 'Mevcut varlığı kullanmayı sürdürmek';
  addTable(out, {
    key: 'secenekler',
    title: 'Yıllık eşdeğer maliyetler',
    currency,
    rows,
    note: saving.isZero()
      ? 'İki seçeneğin yıllık maliyeti eşittir.'
      : `${verdict} yılda ${money(saving.abs())} daha ucuzdur.`,
    columns: [
      column('name', 'Seçenek', 'metin'),
      column('life', 'Ömür (yıl)', 'tamsayi'),
      column('capital', 'Sermaye maliyeti'),
      column('running', 'İşletme gideri'),
      column('cost', 'Toplam'),
    ],
  });
  out.notes.push(
    'Mevcut varlık bugünkü piyasa değeriyle alınır; geçmişte ödenen bedel batık maliyettir. Her varlık kendi ömrü üzerinden ve vergi etkisi olmadan hesaplandı.',
  );
  out.headlineKey = 'fark';
  return out;
}
