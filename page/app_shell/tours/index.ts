import { byId } from '../../base/dom';
import type { Feature } from '../../base/feature';
import { publish } from '../../base/publish';
import { playOnce } from './autoplay';
import { closeTour, openTour, playEngine, showPicker, tourIsOpen } from './overlay';
import { ENGINES, VIDEO } from './videos';

declare global {
  interface PageNames {
    QVQuickTour:
      | {
          /** A section, `it` for the engine picker, `auto` for where the user is, nothing for the welcome tour. */
          open(id?: string): void;
          close(): void;
          forSection(): string;
          videos: typeof VIDEO;
          engines: typeof ENGINES;
        }
      | undefined;
    openQuickTour: () => void;
    /** The tour of where the user is. */
    openSectionTour: () => void;
    tourClose: () => void;
    tourPicker: () => void;
    tourEngine: (id: string) => void;
  }
}

/** Home and Settings belong to no product: there the product mode decides. */
function forSection(): string {
  const { __activeWs: ws, __activeMode: mode } = window;
  if (ws === 'analyser') return byId('anl-page-lab')?.classList.contains('active') ? 'lab' : 'analyser';
  if (ws === 'it' || mode === 'it') return 'it';
  if (ws === 'generator' || mode === 'custom') return 'custom';
  return 'welcome';
}

export const tours: Feature = {
  tag: 'tours',
  load() {
    window.QVQuickTour ??= {
      open: (id) => openTour(id === 'auto' ? forSection() : id || 'welcome'),
      close: closeTour,
      forSection,
      videos: VIDEO,
      engines: ENGINES,
    };
    publish({
      openQuickTour: () => window.QVQuickTour?.open(),
      openSectionTour: () => window.QVQuickTour?.open('auto'),
      tourClose: () => window.QVQuickTour?.close(),
      tourPicker: showPicker,
      tourEngine: playEngine,
    });
    document.addEventListener('keydown', (event) => {
      if (event.key === 'Escape' && tourIsOpen()) window.QVQuickTour?.close();
    });
  },
  ready: () => void playOnce(() => window.QVQuickTour?.open('welcome')),
};
