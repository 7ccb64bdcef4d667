/**
 * Translations of the records that a new garage starts with. Customers read them on documents. They aren't in the app's translation files,
 * because every phone would load them, and because "Set" is a verb there and a unit here.
 */
const WORDS: Record<string, { ar: string; sp: string }> = {
  // units
  Piece: { ar: 'قطعة', sp: 'Unidad' },
  Set: { ar: 'طقم', sp: 'Juego' },
  Litre: { ar: 'لتر', sp: 'Litro' },
  Kilogram: { ar: 'كيلوغرام', sp: 'Kilogramo' },
  Metre: { ar: 'متر', sp: 'Metro' },

  // taxes; those that exist in only one country keep their local name
  VAT: { ar: 'ضريبة القيمة المضافة', sp: 'IVA' },
  'Sales tax': { ar: 'ضريبة المبيعات', sp: 'Impuesto sobre las ventas' },
  Tax: { ar: 'ضريبة', sp: 'Impuesto' },

  // warranties
  '3 months on parts and labour': { ar: '3 أشهر على القطع وأجور العمل', sp: '3 meses en piezas y mano de obra' },
  '6 months on parts and labour': { ar: '6 أشهر على القطع وأجور العمل', sp: '6 meses en piezas y mano de obra' },
  '12 months on parts and labour': { ar: '12 شهرًا على القطع وأجور العمل', sp: '12 meses en piezas y mano de obra' },

  // expenses
  RENT: { ar: 'الإيجار', sp: 'ALQUILER' },
  SALARY: { ar: 'الرواتب', sp: 'SUELDOS' },
  ELECTRICITY: { ar: 'الكهرباء', sp: 'ELECTRICIDAD' },
  'TEA AND SNACKS': { ar: 'الشاي والوجبات الخفيفة', sp: 'CAFÉ Y APERITIVOS' },

  // why orders are cancelled
  'Customer changed the plan': { ar: 'غيّر العميل رأيه', sp: 'El cliente cambió de planes' },
  'Estimate too high': { ar: 'عرض السعر مرتفع جدًا', sp: 'Presupuesto demasiado alto' },
  'Part not available': { ar: 'القطعة غير متوفرة', sp: 'Pieza no disponible' },
  'Created by mistake': { ar: 'أُنشئ بالخطأ', sp: 'Creada por error' },

  // recommendations
  'Change the brake pads within 5,000 km': {
    ar: 'تغيير فحمات الفرامل خلال 5,000 كم',
    sp: 'Cambiar las pastillas de freno antes de 5.000 km',
  },
  'Clean and oil the chain every 500 km': { ar: 'تنظيف السلسلة وتزييتها كل 500 كم', sp: 'Limpiar y engrasar la cadena cada 500 km' },
  'Rotate the tyres at the next visit': { ar: 'تدوير الإطارات في الزيارة القادمة', sp: 'Rotar los neumáticos en la próxima visita' },
  'Have the battery tested before winter': { ar: 'فحص البطارية قبل الشتاء', sp: 'Comprobar la batería antes del invierno' },

  // tags
  'Walk-in': { ar: 'بدون موعد', sp: 'Sin cita' },
  Fleet: { ar: 'أسطول', sp: 'Flota' },
  Insurance: { ar: 'تأمين', sp: 'Seguro' },
  Regular: { ar: 'عميل دائم', sp: 'Habitual' },

  // sub-statuses of orders
  'Waiting for parts': { ar: 'بانتظار القطع', sp: 'En espera de piezas' },
  'Waiting for approval': { ar: 'بانتظار الموافقة', sp: 'En espera de aprobación' },
  'Test drive': { ar: 'تجربة قيادة', sp: 'Prueba de conducción' },

  // types of packages
  'Periodic service': { ar: 'صيانة دورية', sp: 'Mantenimiento periódico' },
  Repair: { ar: 'إصلاح', sp: 'Reparación' },

  // checklists
  'General health check': { ar: 'فحص عام للمركبة', sp: 'Revisión general' },
  Engine: { ar: 'المحرك', sp: 'Motor' },
  Belts: { ar: 'السيور', sp: 'Correas' },
  'Brakes and tyres': { ar: 'الفرامل والإطارات', sp: 'Frenos y neumáticos' },
  'Tyre tread': { ar: 'عمق مداس الإطار', sp: 'Dibujo del neumático' },
  'Tyre pressure': { ar: 'ضغط الإطارات', sp: 'Presión de los neumáticos' },
  'Delivery check': { ar: 'فحص التسليم', sp: 'Revisión de entrega' },
  'Before handing over': { ar: 'قبل التسليم', sp: 'Antes de la entrega' },
  'Vehicle washed': { ar: 'غُسلت المركبة', sp: 'Vehículo lavado' },
  'Old parts shown': { ar: 'عُرضت القطع القديمة', sp: 'Piezas usadas mostradas' },
  'Test drive done': { ar: 'أُجريت تجربة القيادة', sp: 'Prueba de conducción hecha' },
  'Multi-point inspection': { ar: 'فحص متعدد النقاط', sp: 'Inspección multipunto' },
  Outside: { ar: 'الخارج', sp: 'Exterior' },
  Headlamps: { ar: 'المصابيح الأمامية', sp: 'Faros' },
  Windscreen: { ar: 'الزجاج الأمامي', sp: 'Parabrisas' },
  Wipers: { ar: 'المسّاحات', sp: 'Limpiaparabrisas' },
  Body: { ar: 'الهيكل', sp: 'Carrocería' },
  'Under the vehicle': { ar: 'أسفل المركبة', sp: 'Bajos del vehículo' },
  Suspension: { ar: 'نظام التعليق', sp: 'Suspensión' },
  Steering: { ar: 'نظام التوجيه', sp: 'Dirección' },
  Exhaust: { ar: 'العادم', sp: 'Escape' },
  Leaks: { ar: 'التسريبات', sp: 'Fugas' },
  Wear: { ar: 'التآكل', sp: 'Desgaste' },
  'Front brake pads': { ar: 'فحمات الفرامل الأمامية', sp: 'Pastillas de freno delanteras' },
  'Rear brake pads': { ar: 'فحمات الفرامل الخلفية', sp: 'Pastillas de freno traseras' },
  'Good,Weak,Dead': { ar: 'جيدة,ضعيفة,تالفة', sp: 'Buena,Débil,Agotada' },

  // parts
  'Air filter': { ar: 'فلتر الهواء', sp: 'Filtro de aire' },
  'Alternator belt': { ar: 'سير الدينمو', sp: 'Correa del alternador' },
  Battery: { ar: 'البطارية', sp: 'Batería' },
  'Brake disc': { ar: 'قرص الفرامل', sp: 'Disco de freno' },
  'Brake fluid': { ar: 'زيت الفرامل', sp: 'Líquido de frenos' },
  'Brake pads': { ar: 'فحمات الفرامل', sp: 'Pastillas de freno' },
  'Brake shoes': { ar: 'قماشات الفرامل', sp: 'Zapatas de freno' },
  Bumper: { ar: 'الصدام', sp: 'Parachoques' },
  'Cabin filter': { ar: 'فلتر المقصورة', sp: 'Filtro de habitáculo' },
  'Clutch plate': { ar: 'قرص القابض', sp: 'Disco de embrague' },
  Coolant: { ar: 'سائل التبريد', sp: 'Refrigerante' },
  'Engine oil': { ar: 'زيت المحرك', sp: 'Aceite de motor' },
  'Fuel filter': { ar: 'فلتر الوقود', sp: 'Filtro de combustible' },
  'Headlamp bulb': { ar: 'لمبة المصباح الأمامي', sp: 'Bombilla de faro' },
  Horn: { ar: 'البوق', sp: 'Claxon' },
  'Oil filter': { ar: 'فلتر الزيت', sp: 'Filtro de aceite' },
  Radiator: { ar: 'الرديتر', sp: 'Radiador' },
  'Shock absorber': { ar: 'ممتص الصدمات', sp: 'Amortiguador' },
  'Spark plug': { ar: 'شمعة الإشعال', sp: 'Bujía' },
  'Tail lamp': { ar: 'المصباح الخلفي', sp: 'Piloto trasero' },
  'Timing belt': { ar: 'سير التوقيت', sp: 'Correa de distribución' },
  Tyre: { ar: 'إطار', sp: 'Neumático' },
  'Wheel bearing': { ar: 'رمان بلي العجلة', sp: 'Rodamiento de rueda' },
  'Wiper blade': { ar: 'ريشة المسّاحة', sp: 'Escobilla limpiaparabrisas' },

  'Brake lever': { ar: 'ذراع الفرامل', sp: 'Maneta de freno' },
  'Chain and sprockets': { ar: 'السلسلة والتروس', sp: 'Cadena y piñones' },
  'Chain kit': { ar: 'طقم السلسلة والتروس', sp: 'Kit de arrastre' },
  'Clutch cable': { ar: 'سلك القابض', sp: 'Cable de embrague' },
  'Drive chain': { ar: 'سلسلة الدفع', sp: 'Cadena de transmisión' },
  'Fork oil seal': { ar: 'جلدة زيت الشوكة', sp: 'Retén de horquilla' },
  Mirror: { ar: 'مرآة', sp: 'Retrovisor' },

  // services
  'AC gas refill': { ar: 'تعبئة غاز المكيف', sp: 'Recarga de gas del aire acondicionado' },
  'Carburettor cleaning': { ar: 'تنظيف الكاربراتير', sp: 'Limpieza del carburador' },
  'Chain adjustment': { ar: 'ضبط السلسلة', sp: 'Ajuste de la cadena' },
  'Chain cleaning and oiling': { ar: 'تنظيف السلسلة وتزييتها', sp: 'Limpieza y engrase de la cadena' },
  'Fork overhaul': { ar: 'تجديد الشوكة', sp: 'Revisión de la horquilla' },
  'Battery check': { ar: 'فحص البطارية', sp: 'Revisión de la batería' },
  'Body polish': { ar: 'تلميع الهيكل', sp: 'Pulido de carrocería' },
  'Brake overhaul': { ar: 'تجديد الفرامل', sp: 'Revisión completa de frenos' },
  'Clutch overhaul': { ar: 'تجديد القابض', sp: 'Revisión completa del embrague' },
  'Denting and painting': { ar: 'سمكرة ودهان', sp: 'Chapa y pintura' },
  'Engine tuning': { ar: 'ضبط المحرك', sp: 'Puesta a punto del motor' },
  'General service': { ar: 'صيانة عامة', sp: 'Mantenimiento general' },
  'Oil change': { ar: 'تغيير الزيت', sp: 'Cambio de aceite' },
  'Radiator flush': { ar: 'تنظيف الرديتر', sp: 'Limpieza del radiador' },
  'Road test': { ar: 'اختبار على الطريق', sp: 'Prueba en carretera' },
  'Suspension repair': { ar: 'إصلاح نظام التعليق', sp: 'Reparación de la suspensión' },
  'Tyre rotation': { ar: 'تدوير الإطارات', sp: 'Rotación de neumáticos' },
  'Vehicle wash': { ar: 'غسيل المركبة', sp: 'Lavado del vehículo' },
  'Wheel alignment': { ar: 'ضبط زوايا العجلات', sp: 'Alineación de ruedas' },
  'Wheel balancing': { ar: 'ترصيص العجلات', sp: 'Equilibrado de ruedas' },
};

/** Replaces the words that only apply to cars with those for motorcycles. */
const ON_BIKES: Record<string, string> = {
  'Alternator belt': 'Drive chain',
  Bumper: 'Chain kit',
  'Cabin filter': 'Brake lever',
  Radiator: 'Fork oil seal',
  'Timing belt': 'Clutch cable',
  'Wiper blade': 'Mirror',
  'AC gas refill': 'Chain cleaning and oiling',
  'Radiator flush': 'Carburettor cleaning',
  'Tyre rotation': 'Fork overhaul',
  'Wheel alignment': 'Chain adjustment',
  'Rotate the tyres at the next visit': 'Clean and oil the chain every 500 km',
  Belts: 'Chain and sprockets',
  Windscreen: 'Mirror',
  Wipers: 'Horn',
};
/** Translates the initial records of a garage into its language, with the words for its vehicles. */
export function wordsFor({ language_code, type }: { language_code?: string; type?: string }): (english: string) => string {
  const translate = wordsIn(language_code);
  return (english) => translate((type === 'BIKE' && ON_BIKES[english]) || english);
}

/** Translates texts. Names that the code looks up are missing here, so they stay in English. */
const wordsIn =
  (language_code: string | undefined) =>
  (english: string): string =>
    language_code === 'ar' || language_code === 'sp' ? (WORDS[english]?.[language_code] ?? english) : english;
