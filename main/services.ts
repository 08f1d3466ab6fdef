/*
 * Lists the functions that bind operations to their handlers, and checks afterwards that no
 * contract is left without one. Each entry takes the router and the shared `ServiceDeps`, so a
 * caller can walk through the list with one and the same call. What joins the entries is the
 * router they bind on and the dependencies they are handed; the list itself keeps no state. The
 * check compares that same router with the contract registry, so it belongs after the whole list
 * has run and after the sign-in operations are bound.
 */
import { contracts } from '#shared/contracts/registry.ts';
import { registerDefterService } from './analiz/defter/service.ts';
import { registerBankaService } from './banka/service.ts';
import { registerVeriAkisiService } from './belge/imports/service.ts';
import { registerLevhaOturumService } from './belge/levha/service.ts';
import { registerYevmiyeService } from './belge/yevmiye/service.ts';
import { registerEfaturaXmlService } from './beyanname/efatura/service.ts';
import { registerKdvIadeDosyaService } from './beyanname/kdv-iade/service.ts';
import { registerMutabakatService } from './beyanname/mutabakat/service.ts';
import { registerBeyannameService } from './beyanname/records/service.ts';
import { registerBildirimService } from './bildirim/service.ts';
import { registerBordroService } from './bordro/hesap/service.ts';
import { registerSgkTesvikService } from './bordro/sgk/service.ts';
import { registerTuretmeService } from './calistirma/derivation/service.ts';
import { registerOrnekService } from './calistirma/samples/service.ts';
import { registerAnalizService } from './calistirma/service.ts';
import { registerDenetimRiskiService } from './denetim/audit/service.ts';
import { registerBulguService } from './denetim/desk/service.ts';
import { registerHesapRiskHandlers } from './denetim/hesap-risk/service.ts';
import { registerKpiHandlers } from './denetim/kpi/service.ts';
import { registerRiskChainService } from './denetim/risk-zinciri/service.ts';
import { registerNitelService } from './kapanis/nitel/service.ts';
import { registerHesapService } from './karar/hesap/service.ts';
import { registerKararService } from './karar/service.ts';
import { registerYatirimService } from './karar/yatirim/service.ts';
import { registerKarsilastirmaService } from './karsilastirma/service.ts';
import { registerVeriSagligiService } from './kaynak/data-health/service.ts';
import { registerKaynakService } from './kaynak/service.ts';
import { registerKriptoService } from './kur/kripto/service.ts';
import { registerKurService } from './kur/service.ts';
import { registerMevzuatService } from './mevzuat/service.ts';
import { registerCariMutabakatService } from './musteri/mektup/service.ts';
import { registerSenetService } from './musteri/senet/service.ts';
import { registerMusteriService } from './musteri/service.ts';
import { registerTahsilatSozuService } from './musteri/tahsilat-sozu/service.ts';
import { registerNakitService } from './nakit/service.ts';
import { registerNakitPlanService } from './nakitplan/service.ts';
import { registerAnalizGelismisService } from './oran/advanced/service.ts';
import { registerSektorService } from './oran/sektor/service.ts';
import { registerStressService } from './oran/stres/service.ts';
import { registerGenelBakisService } from './ozet/overview/service.ts';
import { registerGenelOzetService } from './ozet/summary/service.ts';
import { registerDegerlendirmeService } from './rapor/assessment/service.ts';
import { registerRaporService } from './rapor/service.ts';
import { registerPaylasimService } from './rapor/sharing/service.ts';
import type { Router } from './router/router.ts';
import type { ServiceDeps } from './service-deps.ts';
import { registerNaceService } from './sirket/companies/nace-service.ts';
import { registerCompanyService } from './sirket/companies/service.ts';
import { registerPeriodService } from './sirket/periods/service.ts';
import { registerCompanyPurgeService } from './sirket/purge/service.ts';
import { registerKurulumService } from './sirket/setup/service.ts';
import { registerGeciciService } from './sirket/temporary-company/service.ts';
import { registerGorevService } from './takvim/gorev/service.ts';
import { registerMerkezService } from './takvim/merkez/service.ts';
import { registerOfisService } from './takvim/ofis/service.ts';
import { registerArgeIndService } from './tesvik/arge/service.ts';
import { registerDestekService } from './tesvik/destek/service.ts';
import { registerDovizDonusumService } from './tesvik/doviz/service.ts';
import { registerGirisService } from './tesvik/girisim/service.ts';
import { registerIhracService } from './tesvik/ihracat/service.ts';
import { registerIstisnaService } from './tesvik/istisna/service.ts';
import { registerKosHandlers } from './tesvik/kosgeb/service.ts';
import { registerKurulusService } from './tesvik/kurulus/service.ts';
import { registerArgeBordroService } from './tesvik/personel/service.ts';
import { registerTeknokentService } from './tesvik/teknokent/service.ts';
import { registerTkdHandlers } from './tesvik/tubitak/service.ts';
import { registerUygunlukService } from './tesvik/uygunluk/service.ts';
import { registerIndirimliKvService } from './tesvik/yatirim/katki/terms.ts';
import { registerTesvikService } from './tesvik/yatirim/service.ts';
import { registerProfilService } from './users/profile-service.ts';
import { registerKurtarmaService } from './users/recovery/service.ts';
import { registerIkiFaktorService } from './users/second-factor/service.ts';
import { registerUserService } from './users/service.ts';
import { registerUyumService } from './uyum/service.ts';
import { registerTeblig49Service } from './uyum/teblig49/service.ts';
import { registerYmmService } from './uyum/ymm/service.ts';
import { registerVergiService } from './vergi/hesap/service.ts';
import { registerMuhasebeService } from './vergi/muhasebe/service.ts';
import { registerAktarimService } from './yedek/legacy/service.ts';
import { registerYedekService } from './yedek/service.ts';
import { registerArsivService } from './yonetim/archive/service.ts';
import { registerDenetimService } from './yonetim/audit-trail/service.ts';
import { registerFabrikaSifirlaService } from './yonetim/factory-reset/service.ts';
import { registerMenuService } from './yonetim/interface/menu-service.ts';
import { registerSettingsService } from './yonetim/interface/settings-service.ts';
import { registerIslerService } from './yonetim/jobs/service.ts';
import { registerSystemService } from './yonetim/system/service.ts';
import { registerGuncellemeService } from './yonetim/updates/service.ts';
import { registerSurumService } from './yonetim/updates/whats-new.ts';

/**
 * They bind every operation to its handler, but those of signing in, which stand from the start (`start/core.ts`). The
 * order is fixed: services add their jobs, scanners and reports in it.
 */
export const SERVICES: readonly ((router: Router, deps: ServiceDeps) => void)[] = [
  registerSettingsService,
  registerMenuService,
  registerSystemService,
  registerCompanyService,
  registerCompanyPurgeService,
  registerPeriodService,
  registerArsivService,
  registerUserService,
  registerProfilService,
  registerDenetimService,
  registerIkiFaktorService,
  registerNaceService,
  registerKurtarmaService,
  registerGenelBakisService,
  registerKurulumService,
  registerOrnekService,
  registerVeriSagligiService,
  (router, deps) => registerGeciciService(router, deps.gecici),
  registerVeriAkisiService,
  registerRaporService,
  registerYedekService,
  registerKurService,
  registerUyumService,
  registerBordroService,
  registerSgkTesvikService,
  registerAktarimService,
  registerFabrikaSifirlaService,
  registerGuncellemeService,
  registerSurumService,
  registerKriptoService,
  registerBildirimService,
  registerIslerService,
  registerBankaService,
  registerMusteriService,
  registerCariMutabakatService,
  registerSenetService,
  registerTahsilatSozuService,
  registerNitelService,
  registerNakitService,
  registerEfaturaXmlService,
  registerKdvIadeDosyaService,
  registerAnalizService,
  registerTesvikService,
  registerIndirimliKvService,
  registerNakitPlanService,
  registerHesapService,
  registerKararService,
  registerAnalizGelismisService,
  registerGenelOzetService,
  registerStressService,
  registerRiskChainService,
  registerHesapRiskHandlers,
  registerKpiHandlers,
  registerSektorService,
  registerPaylasimService,
  registerKaynakService,
  registerVergiService,
  registerYatirimService,
  registerMuhasebeService,
  registerDefterService,
  registerTeblig49Service,
  registerGorevService,
  registerBulguService,
  (router, deps) => registerDestekService(router, deps.app.appVersion),
  registerDenetimRiskiService,
  registerYevmiyeService,
  registerLevhaOturumService,
  registerDegerlendirmeService,
  registerMutabakatService,
  registerBeyannameService,
  registerKarsilastirmaService,
  registerTuretmeService,
  (router, deps) => registerYmmService(router, deps.app.appVersion),
  registerMerkezService,
  registerOfisService,
  registerArgeIndService,
  registerArgeBordroService,
  registerTeknokentService,
  registerTkdHandlers,
  registerKosHandlers,
  registerDovizDonusumService,
  registerKurulusService,
  registerUygunlukService,
  registerGirisService,
  registerIhracService,
  registerIstisnaService,
  registerMevzuatService,
];

/**
 * Throws when a contract has no handler on this router. Call it once the list above has run and
 * the handlers of signing in stand; earlier it would report operations whose turn had not yet
 * come. It only asks the router and changes nothing on it, so calling it again does no harm.
 * Whoever adds a contract to the registry must also have it bound, by a function in `SERVICES` or
 * along with signing in, or this check fails. A gap thus shows by name here and not first when a
 * user calls the operation.
 */
export function requireEveryHandler(router: Router): void {
  // The comparison goes one way, from the registry to the router: a handler bound under a name
  // that the registry lacks isn't noticed here. The keys of `contracts` are the names looked up,
  // so a contract must stand in the registry under the very name that its handler is bound to.
  // `filter` goes on after the first gap: with contracts a, b, c and d and handlers for a and c,
  // `missing` holds b and d, in the registry's order.
  const missing = Object.keys(contracts).filter((name) => !router.handles(name));
  // A length of 0 counts as false, so a complete router passes without a word. Otherwise one error
  // carries all the missing names, parted by commas, so several forgotten bindings are found in a
  // single run. As it is thrown and not returned, the caller can't go on past an incomplete router
  // unless it catches the error.
  if (missing.length) throw new Error(`İşleyicisi bağlanmamış IPC sözleşmeleri: ${missing.join(', ')}`);
}
