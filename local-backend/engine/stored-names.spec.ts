import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** The names of all record types. Add that of a new one, but never change any: records are stored by them. */
const NAMES =
  'QR code,activity entry,activity log,appointment,assignment,batch of QR codes,bay,cancellation reason,cash declaration,category,checklist,checkpoint,consent,contract,contract package,credit,csv content,csv upload,customer,customer price,discount code,exchange rate,expense,expense head,fault,feedback request,folder of samples,garage,health card,inspected checkpoint,inspection,inspection group,insurer,invoice,lapsing points,ledger,ledger movement,link,lost sale,make,manufacturer,message,message purchase,model,note,one-time code,order,order document,order step,order sub-status,outgoing payment,outsourced work,package type,part,part handover,payment,payment method,property,purchase order,recommendation,rejection reason,reminder,report,return,review,section,service,service package,session,set of answers,shift,shift master,snapshot,spent points,stay in a bay,stock audit,stock audit line,stock entry,stock movement,stock purchase,tag,tally export,task,tax category,tax component,template choice,time slot,transfer,transfer line,unit,use of a code,user,vehicle,vendor,vendor credit note,vendor price,wallet,wallet movement,warranty';

test('record types keep their own name, so that existing garages keep their records', () => {
  const folder = new URL('../', import.meta.url);
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) => /(?<!\.spec)\.ts$/.test(path));
  const sources = files.map((path) => readFileSync(new URL(path.replaceAll('\\', '/'), folder), 'utf8'));
  const names = sources.flatMap((source) => Array.from(source.matchAll(/\bdefineRecord\(\s*'([^']+)'/g), ([, name]) => name));
  expect(names.sort()).toEqual(NAMES.split(','));
});
