import { always, type Feature } from '../feature';

/** The calls that the trading code makes; the files behind them are not written yet. */
export const telemetry: Feature = {
  title: 'TELEMETRY',
  functions: always(`#define GATE_POSITION_MAX_BUY 0
#define GATE_POSITION_MAX_SELL 1
input bool CloseAttribution_LogOnIntent = true;
string g_CA_PendingTrigger = "";
void GateAudit_Block(int gate) {}
void SignalLog_SetBlock(string reason) {}
void SignalLog_EmitCycle() {}
string SignalLog_MakeSignalToken() { return "0:0:0 " + EA_Slug; }
void CA_FlushPending(ulong ticket, bool isBuy, double volume, string action, bool simulated) { g_CA_PendingTrigger = ""; }`),
  steps: { deinit: always(''), tradeTransaction: always('') },
};
