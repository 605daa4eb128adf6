// The PDF renderer, which is no part of the script: it is loaded from a folder of its own when a document needs it.

import type * as Pdf from 'pdfjs-dist';
import { createModuleAddress } from '../../core/module_address';

export const RENDERER_FOLDER = 'assets/pdf-renderer-5.4.530/';

export type Renderer = typeof Pdf;
export type OpenDocument = Pdf.PDFDocumentProxy;
export type DocumentPage = Pdf.PDFPageProxy;
export type DocumentSource = { data: ArrayBuffer } | { url: string; withCredentials: true };

let libraryPromise: Promise<Renderer> | undefined;
const address = createModuleAddress();

const inFolder = (path: string): string => new URL(RENDERER_FOLDER + path, document.baseURI).href;

const forgetRenderer = (): void => {
  libraryPromise = undefined;
  address.noteFailure();
};

const importRenderer = async (): Promise<Renderer> => {
  try {
    const renderer = (await import(address.of(`${RENDERER_FOLDER}renderer.js`))) as Renderer;
    renderer.GlobalWorkerOptions.workerSrc = address.of(`${RENDERER_FOLDER}worker.js`);
    return renderer;
  } catch (failure) {
    forgetRenderer();
    throw failure;
  }
};

export const loadRenderer = (): Promise<Renderer> => (libraryPromise ??= importRenderer());

export const startOpening = (renderer: Renderer, source: DocumentSource): Pdf.PDFDocumentLoadingTask => {
  const task = renderer.getDocument({
    ...source,
    isEvalSupported: false,
    cMapUrl: inFolder('cmaps/'),
    cMapPacked: true,
    standardFontDataUrl: inFolder('standard_fonts/'),
    wasmUrl: inFolder('wasm/'),
    useWasm: false,
    isOffscreenCanvasSupported: false,
    verbosity: renderer.VerbosityLevel.ERRORS,
  });
  // If its worker script did not arrive, a renderer never asks for it again.
  task.promise.catch((failure: Error) => /worker failed/.test(failure.message) && forgetRenderer());
  return task;
};
