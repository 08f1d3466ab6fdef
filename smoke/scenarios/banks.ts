/*
 * Both scenarios set up a company with an account through direct calls and then select it, so that
 * the window works on that company. The first only looks at the bank's row. The second stores a
 * statement, saves a rule after it and expects the rule to count lines that were already there. It
 * ends by abandoning a half-filled rule form and counting the rules again.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { closeDialog } from '../actions/dialogs.ts';
import { typeInto } from '../actions/fields.ts';
import { seedStatement } from '../actions/seed-statement.ts';
import { ekstreCsv } from '../fixtures/bank-statement.ts';
import { companyWithAccount } from '../scene/bank.ts';
import { select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/** A bank's accounts stand beside it, with the end of their number. */
export async function bankaHesaplari(scene: Scene): Promise<void> {
  const { companyId, bankName } = await companyWithAccount(scene, 'Kuzey Yıldızı');
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  await user.opens('/banka/bankalar');
  await user.opensRow(bankName);
  await scene.shows('hesabı', user.sees('Vadesiz TL'));
  await scene.shows('hesap numarasının sonu', user.sees('4821'));
}

/**
 * The opening balance stands in no row; it follows from the first: 37.500,00 + 12.500,00 =
 * 50.000,00. The last row's balance is the closing one.
 */
const STATEMENT = ekstreCsv([
  ['03.03.2025', 'KIRA ODEMESI MART', '-12.500,00', '37.500,00'],
  ['05.03.2025', 'GELEN EFT ISIK GIDA', '8.250,75', '45.750,75'],
  ['03.04.2025', 'KIRA ODEMESI NISAN', '-12.500,00', '33.250,75'],
]);

/** A rule classifies the lines of statements that were there before it. */
export async function ekstreKurallari(scene: Scene): Promise<void> {
  const { window, core, dataDir } = scene.stage;
  // The callback tells the helper how to list and archive this company's statements. The company
  // and the status come after the spread, so they win over the same fields in the change.
  const { companyId, accountId } = await companyWithAccount(scene, 'Ekstre Kuralı', (id) => [
    {
      list: () => scene.call('bankStatements.list', { companyId: id }),
      archive: (change) =>
        scene.call('bankStatements.setStatus', { ...change, companyId: id, status: 'arsiv' }),
    },
  ]);
  const path = join(dataDir, 'ekstre.csv');
  writeFileSync(path, STATEMENT);
  const id = await seedStatement(core, companyId, accountId, path);
  const { statement, lines } = await scene.call('bankStatements.get', { id });
  scene.check(
    'satırlar',
    { unmatched: statement.counts.unmatched, lines: lines.length },
    { unmatched: 3, lines: 3 },
  );
  scene.check('bakiyeler', [statement.openingMinor, statement.closingMinor], [50_000_00, 33_250_75]);

  // The lower-case pattern has to find the two KIRA ODEMESI lines, both money going out; the
  // incoming EFT stays outside, which makes the count 2.
  await scene.call('statementRules.save', {
    companyId,
    name: 'Kira',
    priority: 10,
    matchType: 'icerir',
    pattern: 'kira odemesi',
    direction: 'cikis',
    flowClass: 'KIRA',
  });
  const { rules, hitCounts } = await scene.call('statementRules.list', { companyId });
  scene.check(
    'kuralın satırları',
    rules.map((rule) => hitCounts[rule.id]),
    [2],
  );

  await select(scene, companyId);
  const user = new User(window);
  await user.opens('/nakit/ekstre');
  await user.presses('Sınıflandırma kuralları');
  await user.presses('Yeni kural');
  await user.sees('Kural adı', '[role="dialog"]');
  await typeInto(window, '[role="dialog"] input', 'Yarım kalan kural');
  await closeDialog(window);
  scene.check(
    'vazgeçilen form kapandı',
    await window.run(`document.querySelector('[role="dialog"]') === null`),
  );
  // Still 1, the rule saved by the call above: the typed name must not have reached the store.
  const after = await scene.call('statementRules.list', { companyId });
  scene.check('vazgeçilen kural yazılmadı', after.rules.length, 1);
}
