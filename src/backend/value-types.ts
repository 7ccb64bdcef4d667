// The values of records and requests, grouped by subject. Only types, so the browser loads no code for them.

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
/** The number that users call an order by: digits, as a number or a string. Compare it as a string. */
export type JobCardNumber = number | string;
export type OrderType = 'REPAIR_ORDER' | 'COUNTER_SALE' | 'AMC';
/** The purpose that the order editor is opened for. */
export type OrderMode = 'CREATE' | 'EDIT' | 'EDIT_ESTIMATE' | 'PREPARE_INVOICE';
export type ItemType = 'SERVICE' | 'PART';
/** The state of an order's part between the shelf and the vehicle. */
export type PartStockStatus = 'REQUESTED' | 'RESERVED' | 'PROCURED' | 'IN_PROCESS' | 'ISSUED' | 'RETURNED';
/** The side of a split bill that an invoice is for. */
export type InvoiceType = 'CUSTOMER' | 'INSURANCE';
export type FeedbackStatus = 'PENDING';

// Payments
export type DiscountType = 'PERCENTAGE' | 'AMOUNT';
export type DiscountCodeType = 'COUPON' | 'LOYALTY' | 'PROMOTION';
/** Payments that don't use one of the garage's payment methods. */
export type PaymentChannel = 'LOYALTY_POINT' | 'CREDIT_POINT';
export type PaymentMethodName = 'CASH' | 'DEBIT_CARD' | 'CREDIT_CARD' | 'CHEQUE' | 'PAYMENT_LINK' | 'BANK_TRANSFER';
export type ExpenseStatus = 'PAID' | 'CREDIT';
export type TallyExportType = 'SALES' | 'SALES_RECEIPT' | 'EXPENSE';

// Customers
/** Business or private. */
export type CustomerCategory = 'B2B' | 'B2C';
export type GarageTagType = 'MECHANIC' | 'ORDER' | 'OTHER';
export type ContractTarget = 'CUSTOMER' | 'VEHICLE';
export type ReminderStatus = 'DUE' | 'OVER_DUE' | 'DONE';
/** What was done with a customer or an order, as stored in the activity log. */
export type LoggedAction = 'NOTE ADDED' | 'CALL' | 'SMS' | 'WHATSAPP';

// Workshop
export type Weekday = 'MONDAY' | 'TUESDAY' | 'WEDNESDAY' | 'THURSDAY' | 'FRIDAY' | 'SATURDAY' | 'SUNDAY';
export type AppointmentStatus = 'SCHEDULED' | 'CONFIRMED' | 'POSTPONED' | 'CONVERTED' | 'CANCELLED';
export type InspectionStatus = 'DRAFT' | 'CREATED' | 'APPROVED' | 'CONVERTED' | 'CANCELLED' | 'REJECTED';
export type ChecklistType = 'HEALTH_CARD' | 'CHECK_IN' | 'CHECK_OUT' | 'INSPECTION';
/** A technician's progress on an item. */
export type WorkStatus = 'ASSIGNED' | 'IN_PROGRESS' | 'COMPLETED';
/** The type of work that a technician clocks in for. */
export type ClockInType = 'ORDER' | 'GENERAL' | ItemType;

// Stock
export type PartType = 'PART' | 'TYRE' | 'BATTERY';
/** "AUTO_GENERATED" means that the backend created it, for a purchase without a purchase order. */
export type PurchaseOrderStatus = 'CREATED' | 'APPROVED' | 'REJECTED' | 'COMPLETED' | 'AUTO_GENERATED';
export type AuditStatus = 'DRAFT' | 'COMPLETED';
/** The statuses of requests and deliveries between branches. */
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
