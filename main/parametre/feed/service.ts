/*
 * Registers the feed's routes on the router and hands back the feed service behind them. Work that
 * waits on the network or the browser sits in a route's prepare step, and its result reaches the
 * handler as the third argument, so the handlers themselves run without waiting. An import takes
 * two calls: the first downloads a package and keeps it under a token, the second applies what
 * that token stands for.
 */
import {
  parametreBeslemeAyarKaydet,
  parametreBeslemeDenetle,
  parametreBeslemeDurumu,
  parametreBeslemeIceAktar,
  parametreKaynakAc,
} from '#shared/contracts/parametre/paket.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { officialSourceOf } from '#shared/parametre/feed/official-sources.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { UserChoices } from '../../files/user-choices.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { applyParameterPackage, previewOf, type VerifiedPackage } from '../packages/import.ts';
import { type FeedCheck, ParameterFeedService, recordImport } from './feed-service.ts';
import { FEED_SETTINGS_KEY, feedView, packageDtoOf } from './state.ts';

export function registerFeedHandlers(router: Router, deps: ServiceDeps): ParameterFeedService {
  const { platform, clock } = deps.yonetim;
  const feed = new ParameterFeedService(deps);
  const previews = new UserChoices<VerifiedPackage>(() => router.sessionIdentity(), clock, {
    expired: 'Önizlemenin süresi doldu. Paketi yeniden indirin.',
  });
  const view = ({ db, nowDate }: HandlerContext) => feedView(db, nowDate, platform.networkEnabled);

  router.handle(parametreBeslemeDurumu, (_input, ctx) => view(ctx));
  router.handle(
    parametreBeslemeDenetle,
    (_input, _ctx, { pkg, ...outcome }: FeedCheck) => ({ ...outcome, pkg: pkg && packageDtoOf(pkg) }),
    { prepare: () => feed.checkNow() },
  );
  router.handle(
    parametreBeslemeIceAktar,
    (input, ctx, verified: VerifiedPackage) => {
      if (input.step === 'onizle') return { preview: previewOf(ctx.db, verified, previews.add(verified)) };
      const result = applyParameterPackage(ctx, verified, 'besleme');
      // Recorded right after applying, with the result just obtained.
      recordImport(ctx.repo, result, false);
      // Reached only when applying and recording have not thrown, so a failed import does not use
      // up the token.
      previews.take(input.token);
      return { result };
    },
    {
      // Confirming downloads nothing: it looks up the package that the preview described, so what
      // gets applied is what the user was shown.
      prepare: async (input) =>
        input.step === 'onizle' ? feed.downloadForPreview() : previews.get(input.token),
    },
  );
  router.handle(parametreBeslemeAyarKaydet, ({ version, ...settings }, ctx) => {
    // The version is split off from the settings: it is not stored with them but tells the store
    // which state the user was looking at.
    putSetting(ctx.repo, FEED_SETTINGS_KEY, settings, { expectedVersion: version });
    return view(ctx);
  });
  router.handle(parametreKaynakAc, () => ({ ok: true }) as const, {
    async prepare({ url }) {
      // The address comes with the request, so it must match the list of official sources before
      // the platform is told to open it.
      if (!officialSourceOf(url))
        throw new ZvError('DOGRULAMA', 'Bu adres resmî kaynak listesinde olmadığı için açılmadı.');
      if (!platform.openExternal)
        throw new ZvError('DOGRULAMA', 'Tarayıcı açılamadı. Adresi kopyalayıp tarayıcınızda açın.');
      await platform.openExternal(url);
    },
  });
  return feed;
}
