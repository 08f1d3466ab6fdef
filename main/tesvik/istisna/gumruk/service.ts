/*
 * Ties each customs contract to the function that answers it, so that a request under the contract
 * reaches the module for files, items, declarations or events. No logic or state is held here; a
 * new contract needs its own line to get a handler.
 */
import {
  istisnaGumrukBeyannameKaydet,
  istisnaGumrukDetay,
  istisnaGumrukDosyaKaydet,
  istisnaGumrukDosyalari,
  istisnaGumrukKalemKaydet,
  istisnaGumrukOlayKaydet,
  istisnaGumrukSatirKaydet,
} from '#shared/contracts/tesvik/istisna/gumruk.ts';
import type { Router } from '../../../router/router.ts';
import { saveDeclaration, saveLine } from './declarations.ts';
import { saveEvent } from './events.ts';
import { listFiles, readFile, saveFile } from './files.ts';
import { saveItem } from './items.ts';

export function registerGumrukHandlers(router: Router): void {
  router.handle(istisnaGumrukDosyalari, listFiles);
  router.handle(istisnaGumrukDetay, readFile);
  router.handle(istisnaGumrukDosyaKaydet, saveFile);
  router.handle(istisnaGumrukKalemKaydet, saveItem);
  router.handle(istisnaGumrukBeyannameKaydet, saveDeclaration);
  router.handle(istisnaGumrukSatirKaydet, saveLine);
  router.handle(istisnaGumrukOlayKaydet, saveEvent);
}
