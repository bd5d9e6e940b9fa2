import { type ValueChange, valueChanges } from './value_change';

const CHANGES: ValueChange[] = [
  {
    id: 'ai_disable',
    input: 'EnableAIEngine',
    category: 'AI Engine',
    details: () => ({
      priority: 'medium',
      enabled: false,
      confidence: 80,
      title: 'DISABLE AI Engine (EnableAIEngine = false)',
      desc: 'The EA has a full AI engine (currently enabled). Toggle ON to disable it and run on pure indicator signals. Useful for baseline comparison testing or reducing CPU load.',
    }),
  },
  {
    id: 'ai_dashboard',
    input: 'ShowAIDashboard',
    category: 'AI Engine',
    details: () => ({
      priority: 'low',
      enabled: false,
      confidence: 100,
      title: 'HIDE AI Dashboard (ShowAIDashboard = false)',
      desc: 'Disables the on-chart AI info panel. No effect on trading logic.',
    }),
  },
  {
    id: 'ai_adaptive',
    input: 'UseAIAdaptiveParameters',
    category: 'AI Engine',
    details: () => ({
      priority: 'medium',
      enabled: false,
      confidence: 80,
      title: 'DISABLE AI Adaptive Parameters (use fixed TP/SL/Lot)',
      desc: 'Stops the AI from overriding TP, SL and lot size. EA uses your fixed input values.',
    }),
  },
];

export const aiEngine = valueChanges(CHANGES);
