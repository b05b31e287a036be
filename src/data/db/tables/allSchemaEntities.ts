import { ActivityLogsTable } from './activityLogs'
import { CashMovementsTable, CashRegistersTable } from './cashRegisters'
import { CategoriesTable, PriceTypesTable, TaxRatesTable, UnitsTable } from './catalogue'
import { CreditPaymentsTable, CustomersTable } from './customers'
import { DiningAreasTable, DiningOrderItemsTable, DiningOrdersTable, DiningTablesTable } from './dining'
import { DutyPeriodsTable } from './dutyPeriods'
import {
  InsurerBillsTable,
  InsurerPaymentsTable,
  InsurersTable,
  PatientInsurancesTable,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
} from './insurers'
import { InventoriesTable, InventoryItemsTable } from './inventories'
import { MedicinesTable, ProductReviewsTable } from './medicines'
import { MissingRequestsTable } from './missingRequests'
import { PatientProfilesTable, PrescriptionItemsTable, PrescriptionsTable } from './prescriptions'
import { ProductPacksTable } from './productPacks'
import { ProductImagesTable, ProductPricesTable, ProductsTable, ProductVariantsTable } from './products'
import { PromotionsTable } from './promotions'
import { PurchaseItemsTable, PurchasesTable, SupplierPaymentsTable, SuppliersTable } from './purchases'
import { QuoteItemsTable, QuotesTable } from './quotes'
import { RepairEventsTable, RepairItemsTable, RepairsTable } from './repairs'
import { ReturnItemsTable, ReturnsTable } from './returns'
import {
  HeldSalesTable,
  PaymentMethodsTable,
  PaymentsTable,
  SaleItemBatchesTable,
  SaleItemsTable,
  SalesTable,
} from './sales'
import { SettingsTable } from './settings'
import { ProductBatchesTable, StockMovementsTable, StockTable } from './stock'
import { SupplierOrderItemsTable, SupplierOrderReceiptsTable, SupplierOrdersTable } from './supplierOrders'
import { PermissionsTable, RolePermissionsTable, RolesTable, UsersTable } from './users'

/** Every table of the schema, in the order in which a new file gets them. */
export const allSchemaEntities = [
  RolesTable,
  UsersTable,
  PermissionsTable,
  RolePermissionsTable,
  ProductsTable,
  ProductVariantsTable,
  ProductPricesTable,
  ProductImagesTable,
  CategoriesTable,
  UnitsTable,
  TaxRatesTable,
  PriceTypesTable,
  StockTable,
  StockMovementsTable,
  ProductBatchesTable,
  SalesTable,
  SaleItemsTable,
  PaymentsTable,
  PaymentMethodsTable,
  CustomersTable,
  CreditPaymentsTable,
  CashRegistersTable,
  HeldSalesTable,
  PromotionsTable,
  ReturnsTable,
  ReturnItemsTable,
  SettingsTable,
  InventoriesTable,
  InventoryItemsTable,
  ActivityLogsTable,
  SuppliersTable,
  PurchasesTable,
  PurchaseItemsTable,
  SupplierPaymentsTable,
  CashMovementsTable,
  QuotesTable,
  QuoteItemsTable,
  RepairsTable,
  RepairItemsTable,
  RepairEventsTable,
  DiningAreasTable,
  DiningTablesTable,
  DiningOrdersTable,
  DiningOrderItemsTable,
  MedicinesTable,
  PrescriptionsTable,
  PrescriptionItemsTable,
  PatientProfilesTable,
  ProductReviewsTable,
  ProductPacksTable,
  MissingRequestsTable,
  SupplierOrdersTable,
  SupplierOrderItemsTable,
  SupplierOrderReceiptsTable,
  DutyPeriodsTable,
  SaleItemBatchesTable,
  InsurersTable,
  PatientInsurancesTable,
  SaleCoveragesTable,
  SaleCoverageItemsTable,
  InsurerBillsTable,
  InsurerPaymentsTable,
]
