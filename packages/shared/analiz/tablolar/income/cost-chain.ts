import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { defined } from '../../../money/defined.ts';
import { formatMonth } from '../../../text/dates.ts';
import { formatTRY } from '../../../text/display.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { accountSum, linesUnder } from '../lines/sums.ts';
import { TEKDUZEN_VALID_FROM } from '../templates/basis.ts';
import { issuedToCosts } from './issued-goods.ts';
import type { UncostedSales } from './uncosted-sales.ts';

export const PERIODIC_INVENTORY_STOCK_ACCOUNTS = defined<readonly string[]>(
  ['150', '151', '152', '153'],
  '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı: aralıklı envanterde satışların maliyeti dönem sonunda bu stok hesaplarından ayrılır.',
  TEKDUZEN_VALID_FROM,
);

/** What is made or stored before it is sold: its cost comes to the sales only once somebody carries it there. */
const MADE_OR_STORED = ['150', '151', '152', '153', '157', '71', '72', '73', '790'];
/** What services cost, of which none are stored; who keeps his costs by their kind has them with all others. */
const SERVICES = ['74', '79'];
/** Work over several years has its cost here and its bills under 35 until it is finished: neither belongs to the sales. */
const WORK_IN_PROGRESS = '17';
const ITS_BILLS = '35';

export interface CostChain {
  /** Sales without cost of sales while costs wait on class 7: the result is no result. */
  kopuk: boolean;
  yansitilmamis: Decimal;
  netSatis: Decimal;
  smm: Decimal;
  aciklama: string | null;
  /** Periodic inventory whose closing entry (cost of sales out of stock) is missing, at least for the last months. */
  aralikliEnvanter: boolean;
  stok: Decimal;
  aralikliEnvanterAciklama: string | null;
}

export function maliyetZinciriKontrol(
  lines: readonly ParsedMizanLine[],
  uncosted: UncostedSales | null = null,
): CostChain {
  const yansitilmamis = accountSum(lines, ['7'], 'borc');
  const grossSales = accountSum(lines, ['600', '601', '602'], 'alacak');
  const netSatis = toMoney(grossSales.minus(accountSum(lines, ['610', '611', '612'], 'borc')));
  const smm = accountSum(lines, ['620', '621', '622', '623'], 'borc');
  const stok = accountSum(lines, PERIODIC_INVENTORY_STOCK_ACCOUNTS.value, 'borc');
  // Who makes nothing only lacks the count of his goods.
  const isTrader =
    accountSum(lines, ['153'], 'borc').greaterThan(0) &&
    linesUnder(lines, ['151', '152', '71', '72', '73', '74', '79']).every(({ debitBalance }) =>
      debitBalance.isZero(),
    );
  const isEmpty = (account: string) => accountSum(lines, [account], 'borc').isZero();
  // Whose costs are all those of an office has the same profit before and after they are carried over.
  const hasWork = !isEmpty(WORK_IN_PROGRESS) || !isEmpty(ITS_BILLS);
  const onlyOfficeCosts =
    MADE_OR_STORED.every(isEmpty) &&
    (SERVICES.every(isEmpty) ? isEmpty(WORK_IN_PROGRESS) || !isEmpty(ITS_BILLS) : !hasWork);
  // A restaurant's food is a cost once it leaves the stock; under 7/B it may have become goods that wait to be sold.
  const used = smm.isZero() && isEmpty('790') ? issuedToCosts(lines) : null;
  const isUsed = Boolean(used?.issued && !used.isMaker && !hasWork);
  const kopuk =
    netSatis.greaterThan(0) &&
    smm.lessThanOrEqualTo(0) &&
    yansitilmamis.greaterThan(0) &&
    !onlyOfficeCosts &&
    !isUsed;
  const aralikliEnvanter =
    !kopuk &&
    !isUsed &&
    netSatis.greaterThan(0) &&
    (smm.isZero() || uncosted !== null) &&
    stok.greaterThan(0);
  return {
    kopuk,
    yansitilmamis,
    netSatis,
    smm,
    aciklama: kopuk ? (isTrader ? uncountedGoodsText : brokenChainText)(netSatis, yansitilmamis) : null,
    aralikliEnvanter,
    stok,
    aralikliEnvanterAciklama: aralikliEnvanter
      ? uncosted
        ? uncostedText(uncosted, stok)
        : periodicInventoryText(netSatis, stok)
      : null,
  };
}

const brokenChainText = (netSales: Decimal, unreflected: Decimal) =>
  `Mizanda ${formatTRY(netSales)} net satış var ancak satılan malın maliyeti (620-623) hiç kaydedilmemiş; 7'li sınıfta ${formatTRY(unreflected)} yansıtılmamış maliyet duruyor. Dönem sonu maliyet aktarımları (710 → 151/152 → 620 yansıtma zinciri) tamamlanmadığı için mizandan türetilen dönem sonucu gerçeği yansıtmaz. Kârlılık oranları bu nedenle hesaplanmadı. Yansıtma kayıtları tamamlanmış mizanı ya da gelir tablosu ekli beyannamenin PDF'ini yükleyerek doğru sonucu alabilirsiniz.`;

const uncountedGoodsText = (netSales: Decimal, open: Decimal) =>
  `Mizanda ${formatTRY(netSales)} net satış var ancak satılan malın maliyeti (621) hiç kaydedilmemiş, 7'li sınıftaki ${formatTRY(open)} gider de 63'lü hesaplara aktarılmamış: mizandan türetilen dönem sonucu gerçeği yansıtmaz. Kârlılık oranları bu nedenle hesaplanmadı. Dönem sonu stokunu sayıp satılanın maliyetini 153'ten 621'e aktarın, giderleri yansıtın ve yeni mizanı yükleyin.`;

const periodicInventoryText = (netSales: Decimal, stock: Decimal) =>
  `Mizanda ${formatTRY(netSales)} net satış ve stok hesaplarında (150–153) ${formatTRY(stock)} bakiye var ancak satışların maliyeti (620–623) hiç kaydedilmemiş: dönem sonu satışların maliyeti kaydı yapılmamış, dönem sonucu güvenilir değil. Aralıklı envanter yönteminde satışların maliyeti dönem sonunda (dönem başı stok + alışlar − dönem sonu stok) kaydedilir; kayıt yapılmadan brüt kâr ve kârlılık oranları olduğundan yüksek görünür. Kârlılık oranları tahmini işaretlendi; dönem sonu maliyet kaydı yapılmış mizanı ya da beyannameyi yükleyin.`;

const uncostedText = ({ costedUntil, sales }: UncostedSales, stock: Decimal) =>
  `Satışların maliyeti (620–623) en son ${formatMonth(costedUntil)} için kaydedilmiş; sonraki ayların ${formatTRY(sales)} satışının maliyeti henüz stoklardan (150–153: ${formatTRY(stock)}) düşülmemiş görünüyor. Bu kayıt yapılana kadar kâr ve ondan hesaplanan vergi olduğundan yüksek görünür.`;
