// The words that records and requests carry, by thing. Types only: the compiler checks a text, and nothing is loaded for it.

// Orders
export type OrderStatus =
  | 'CREATED'
  | 'SCHEDULED'
  | 'IN_PROGRESS'
  | 'WORK_STARTED'
  | 'VEHICLE_READY'
  | 'PAYMENT_DUE'
  | 'PAYMENT_DONE'
  | 'COMPLETED'
  | 'ON_HOLD'
  | 'ON_THE_WAY'
  | 'CANCELLED'
  | 'ESCALATED'
  | 'RECEIVED';
/** What people call an order by: digits, as a number or as text. Compare it as text. */
export type JobCardNumber = number | string;
export type OrderType = 'REPAIR_ORDER' | 'COUNTER_SALE' | 'AMC';
/** What the order editor is opened for. */
export type OrderMode = 'CREATE' | 'EDIT' | 'EDIT_ESTIMATE' | 'PREPARE_INVOICE';
export type ItemType = 'SERVICE' | 'PART';
/** Where a part of an order stands between shelf and car. */
export type PartStockStatus = 'REQUESTED' | 'RESERVED' | 'PROCURED' | 'IN_PROCESS' | 'ISSUED' | 'RETURNED';
/** Whose invoice of a split bill it is. */
export type InvoiceType = 'CUSTOMER' | 'INSURANCE';
export type FeedbackStatus = 'PENDING';

// Money
export type DiscountType = 'PERCENTAGE' | 'AMOUNT';
export type DiscountCodeType = 'COUPON' | 'LOYALTY' | 'PROMOTION';
/** Empty: the whole order. */
export type DiscountTarget = '' | ItemType | 'ALL';
/** Payments that don't go through one of the garage's own methods. */
export type PaymentChannel = 'LOYALTY_POINT' | 'CREDIT_POINT';
export type PaymentMethodName = 'CASH' | 'DEBIT_CARD' | 'CREDIT_CARD' | 'CHEQUE' | 'PAYMENT_LINK' | 'BANK_TRANSFER';
export type ExpenseStatus = 'PAID' | 'CREDIT';
export type TallyExportType = 'SALES' | 'SALES_RECEIPT' | 'EXPENSE';

// Customers
/** Business or private. */
export type CustomerCategory = 'B2B' | 'B2C';
export type GarageTagType = 'MECHANIC' | 'ORDER' | 'OTHER';
export type CustomerTagType = 'CUSTOMER';
export type ContractTarget = 'CUSTOMER' | 'VEHICLE';
export type ReminderStatus = 'DUE' | 'OVER_DUE' | 'DONE';
/** What was done with a customer or an order, as the activity log names it. */
export type LoggedAction = 'NOTE ADDED' | 'CALL' | 'SMS' | 'WHATSAPP';

// Workshop
export type Weekday = 'MONDAY' | 'TUESDAY' | 'WEDNESDAY' | 'THURSDAY' | 'FRIDAY' | 'SATURDAY' | 'SUNDAY';
export type AppointmentStatus = 'SCHEDULED' | 'CONFIRMED' | 'POSTPONED' | 'CONVERTED' | 'CANCELLED';
export type InspectionStatus = 'DRAFT' | 'CREATED' | 'APPROVED' | 'CONVERTED' | 'CANCELLED' | 'REJECTED';
export type ChecklistType = 'HEALTH_CARD' | 'CHECK_IN' | 'CHECK_OUT' | 'INSPECTION';
/** How far a technician is with an item. */
export type WorkStatus = 'ASSIGNED' | 'IN_PROGRESS' | 'COMPLETED';
/** What a technician clocks in for. */
export type ClockInType = 'ORDER' | 'GENERAL' | ItemType;

// Stock
export type PartType = 'PART' | 'TYRE' | 'BATTERY';
/** "AUTO_GENERATED": made by the backend for a purchase without order. */
export type PurchaseOrderStatus = 'CREATED' | 'APPROVED' | 'REJECTED' | 'COMPLETED' | 'AUTO_GENERATED';
export type AuditStatus = 'DRAFT' | 'COMPLETED';
/** One set for requests and deliveries between branches. */
export type TransferStatus =
  | 'DRAFT'
  | 'REQUESTED'
  | 'RESERVED'
  | 'PARTIAL_RESERVED'
  | 'TRANSIT'
  | 'PARTIAL_TRANSIT'
  | 'DIRECT_DELIVERY_TRANSIT'
  | 'RECEIVED'
  | 'PARTIAL_RECEIVED'
  | 'DIRECT_DELIVERY_RECEIVED'
  | 'CANCELLED';
export type CsvType =
  | 'PART'
  | 'TYRE'
  | 'SERVICE'
  | 'INVENTORY'
  | 'STOCK_MASTER'
  | 'VENDOR_PRICE'
  | 'CUSTOMER_PART_PRICE'
  | 'CUSTOMER_SERVICE_PRICE'
  | 'OUTSOURCED_WORK_HISTORY';
