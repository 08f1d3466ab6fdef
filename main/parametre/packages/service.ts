/*
 * Lets a user pick a parameter package file, answers with a preview of it, imports it on a second
 * call and lists the stored packages. Choosing verifies the file and keeps the result in previews
 * under a token. The import call sends just that token, so it works from the choice that passed
 * verification and not from a path or content sent by the caller.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { paketIceAktar, paketler, paketSec } from '#shared/contracts/parametre/paket.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { listParameterPackages } from '../../db/stores/parametre/parameter-packages.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { UserChoices } from '../../files/user-choices.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { applyParameterPackage, packageDto, previewOf, type VerifiedPackage } from './import.ts';
import { PACKAGE_MAX_BYTES, PACKAGE_TOO_LARGE, verifyParameterPackage } from './package-file.ts';

export function registerPackageHandlers(router: Router, deps: ServiceDeps): void {
  const previews = new UserChoices<VerifiedPackage>(() => router.sessionIdentity(), deps.yonetim.clock);
  router.handle(
    paketSec,
    (_input, { db }, chosen: VerifiedPackage | null) =>
      chosen
        ? ({ status: 'ok', preview: previewOf(db, chosen, previews.add(chosen)) } as const)
        : ({ status: 'iptal' } as const),
    { prepare: () => choosePackage(deps) },
  );
  router.handle(paketIceAktar, ({ token }, ctx) => {
    const result = applyParameterPackage(ctx, previews.get(token), 'dosya');
    // The choice is taken out only after the import has returned: when applyParameterPackage
    // throws, this line isn't reached and the token isn't used up here.
    previews.take(token);
    return result;
  });
  router.handle(paketler, (_input, { db }) => {
    const users = userNames(db);
    return listParameterPackages(db).map((row) => packageDto(row, users));
  });
}

async function choosePackage(deps: ServiceDeps): Promise<VerifiedPackage | null> {
  const path = await deps.pickFile({
    title: 'Parametre paketini seçin',
    filters: [{ name: 'Zevra parametre paketi', extensions: ['zvparam'] }],
  });
  if (!path) return null;
  // The size is checked before the read, so an oversized file is never loaded into memory. One of
  // exactly the limit still passes.
  if ((await stat(path)).size > PACKAGE_MAX_BYTES.value) throw new ZvError('DOGRULAMA', PACKAGE_TOO_LARGE);
  const verified = verifyParameterPackage(await readFile(path, 'utf8'), deps.yonetim.platform.packageKey);
  if (!verified.ok) throw new ZvError('DOGRULAMA', verified.problem);
  return { payload: verified.payload, sha256: verified.sha256, fileName: basename(path), sourceFile: path };
}
