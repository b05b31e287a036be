/*
 * Builds the services that pages call by name, all on the objects of one open Shop. The helpers
 * that several services need are made first and handed to each of them, then one object names the
 * services. openLink takes that object, finds a service by its key and a method on its prototype,
 * and runs it for the calling page. Building doesn't set the shop's work going: the callback given
 * to OpeningService does that when it is called. The sale steps are joined here too, as an ordered
 * list for SaleCalls.
 */
import { setFlagsFromString } from 'node:v8'
import { ActivityJournalRepository } from '../../auth/host/ActivityJournalRepository'
import { AuthService } from '../../auth/host/AuthService'
import { readRightsFrom } from '../../auth/host/demandRight'
import { OwnerSetupService } from '../../auth/host/OwnerSetupService'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { RolePermissionService } from '../../auth/host/RolePermissionService'
import { UserManagementService } from '../../auth/host/UserManagementService'
import { UsersRepository } from '../../auth/host/UsersRepository'
import { CartCalls } from '../../cart/host/CartCalls'
import { CartStep } from '../../cart/host/CartStep'
import { coverFromDatabase } from '../../cart/host/coverFromDatabase'
import { PromotionCalls } from '../../cart/host/PromotionCalls'
import { CatalogueCalls } from '../../catalog/host/CatalogueCalls'
import { CategoryCalls } from '../../catalog/host/CategoryCalls'
import { FeedNoticeCalls } from '../../catalog/host/FeedNoticeCalls'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackCalls } from '../../catalog/host/PackCalls'
import { ProductCalls } from '../../catalog/host/ProductCalls'
import { ProductPhotos } from '../../catalog/host/ProductPhotos'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ReviewCalls } from '../../catalog/host/ReviewCalls'
import { SampleDataRemover } from '../../catalog/host/SampleDataRemover'
import { ReceiptCalls } from '../../checkout/host/ReceiptCalls'
import { ReceiptStep } from '../../checkout/host/ReceiptStep'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import { SalesHistory } from '../../checkout/host/SalesHistory'
import { CoverageStep } from '../../customers/host/CoverageStep'
import { CreditCalls } from '../../customers/host/CreditCalls'
import { CreditStep } from '../../customers/host/CreditStep'
import { CustomerCalls } from '../../customers/host/CustomerCalls'
import { InsuranceRepository } from '../../customers/host/InsuranceRepository'
import { InsurerBillCalls } from '../../customers/host/InsurerBillCalls'
import { QuoteRepository } from '../../documents/host/QuoteRepository'
import { QuoteStep } from '../../documents/host/QuoteStep'
import { ReturnRepository } from '../../documents/host/ReturnRepository'
import { SaleInvoices } from '../../documents/host/SaleInvoices'
import { RecordedAnswers } from '../../link/host/recordedCalls'
import { DutyPeriodsRepository } from '../../pharmacy/host/DutyPeriodsRepository'
import { EquivalentFinder } from '../../pharmacy/host/EquivalentFinder'
import { NarcoticsCalls } from '../../pharmacy/host/NarcoticsCalls'
import { PatientCalls } from '../../pharmacy/host/PatientCalls'
import { PreSaleChecks } from '../../pharmacy/host/PreSaleChecks'
import { PrescriptionCalls } from '../../pharmacy/host/PrescriptionCalls'
import { LabelCalls } from '../../printing/host/LabelCalls'
import { LogoService } from '../../printing/host/LogoService'
import { PrinterCalls } from '../../printing/host/PrinterCalls'
import { ReceiptPrintJobs } from '../../printing/host/ReceiptPrintJobs'
import { OrderSuggestionCalls } from '../../purchasing/host/OrderSuggestionCalls'
import { PurchasingRepository } from '../../purchasing/host/PurchasingRepository'
import { ReceptionCancellation } from '../../purchasing/host/ReceptionCancellation'
import { ReceptionCorrection } from '../../purchasing/host/ReceptionCorrection'
import { SupplierOrderRepository } from '../../purchasing/host/SupplierOrderRepository'
import { SupplierPaymentRevocation } from '../../purchasing/host/SupplierPaymentRevocation'
import { SuppliersRepository } from '../../purchasing/host/SuppliersRepository'
import { RepairCalls } from '../../repairs/host/RepairCalls'
import { UnlockCodes } from '../../repairs/host/UnlockCodes'
import { DashboardCalls } from '../../reports/host/DashboardCalls'
import { ReportCalls } from '../../reports/host/ReportCalls'
import { DiningCalls } from '../../restaurant/host/DiningCalls'
import { DiningRoomRepository } from '../../restaurant/host/DiningRoomRepository'
import { DiningStep } from '../../restaurant/host/DiningStep'
import { RestaurantSettingsRepository } from '../../restaurant/host/RestaurantSettingsRepository'
import { AppearanceService } from '../../settings/host/AppearanceService'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { SettingsService } from '../../settings/host/SettingsService'
import { EarlierCounts } from '../../stock/host/EarlierCounts'
import { InventoryRepository } from '../../stock/host/InventoryRepository'
import { LotCalls } from '../../stock/host/LotCalls'
import { MissingRequestRepository } from '../../stock/host/MissingRequestRepository'
import { SyncCalls } from '../../sync/host/SyncCalls'
import { UpdateNotifier } from '../../sync/host/UpdateNotifier'
import { BackupFolder } from '../../till/host/BackupFolder'
import { BackupService } from '../../till/host/BackupService'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { finishTillReset } from '../../till/host/pendingTillReset'
import { refuseClosedSession, updateSessionTotals } from '../../till/host/sessionSteps'
import { TillCalls } from '../../till/host/TillCalls'
import { TillResetService } from '../../till/host/TillResetService'
import { ChangeVouchers } from '../../vouchers/host/ChangeVouchers'
import { MonnaieCalls } from '../../vouchers/host/MonnaieCalls'
import { VoucherPayments } from '../../vouchers/host/VoucherPayments'
import { VoucherStep } from '../../vouchers/host/VoucherStep'
import { OpeningService } from './OpeningService'
import type { Shop } from './openShop'

/** Other data for the whole program, while it runs. Both leave everything as it was when they throw. */
export interface OtherData {
  /** Puts another database in the place of the shop's. */
  replaceDatabase(file: string): Promise<void>
  /** Puts the shop's data aside, and opens a new shop. */
  beginAnew(): Promise<void>
}

/** What answers the pages: of these services, the methods that `callRules` lists. */
export function createServices(shop: Shop, otherData: OtherData) {
  // The shop owns these and closes them, so a service may hold them but must not outlive them.
  // Some services, such as the order suggestions and the reports, get background and no db, and so
  // have no direct hold on the open connection.
  const { db, preferences, config, background, documents, identity, printers, sync, monnaie } = shop
  // Nothing is kept of what this gives: it acts within its own module. It is called for the db of
  // each shop that services are made for, and before any of them is built.
  readRightsFrom(db)
  // Shared by the sign-in, the owner's setup, the roles and the user management. Other
  // repositories, such as SaleRepository and ProductRepository, are made anew for each service
  // that needs them, so those services can't count on sharing an instance.
  const users = new UsersRepository(db)
  // The same instance serves the sign-in, the till and two of the sale steps: the one that refuses
  // a closed session and the one that updates its totals.
  const registers = new CashRegisterRepository(db)
  // Also handed to OwnerSetupService, so the setup and the pages' sign-in work with the same
  // object.
  const auth = new AuthService(users, registers)
  // Not the service called receipts below, which is a ReceiptCalls. These print jobs are shared by
  // the printer calls and the receipt step of a sale, so both go through one object.
  const receipts = new ReceiptPrintJobs(printers)
  // Used by the voucher and receipt steps of a sale, and by the receipt and monnaie calls. It
  // takes the service that monnaie holds at this moment: if monnaie got another one later, this
  // object would not follow.
  const vouchers = new ChangeVouchers(monnaie.service)
  // Shared by the voucher step of a sale and the monnaie calls, and tied to the same
  // monnaie.service as the vouchers above.
  const voucherPayments = new VoucherPayments(db, monnaie.service)
  // Works on the documents folder, and is shared by the backups service and the reset of the till.
  // The service that pages know as backups is the BackupService around it.
  const backups = new BackupFolder(background, config.documents)
  // The keys are part of what pages send: 'categories.save' looks up categories here, so renaming
  // a key breaks those calls. A service has to be an instance whose class itself defines the
  // callable methods, since openLink looks no further than its direct prototype. The sale steps
  // keep their order: the closed session is refused first and the totals are updated last.
  // replaceDatabase and beginAnew are passed on as bare functions, so whoever writes them can't
  // rely on this.
  return {
    auth,
    ownerSetup: new OwnerSetupService(db, preferences, users, auth),
    rolePermissions: new RolePermissionService(db, users),
    permissionOverrides: new PermissionOverrideService(db),
    users: new UserManagementService(db, users),
    activityJournal: new ActivityJournalRepository(db),
    appearance: new AppearanceService(preferences),
    opening: new OpeningService(db, () => {
      // Comes first, so that a reset of the till still pending is taken up before the
      // synchronization starts on the same database.
      finishTillReset(db, preferences)
      // Started here and not in openShop, so that a shop can be opened and its services built, as
      // a test does, without any exchange with the server.
      sync.start()
      // Reached through the printers of the shop, whose close ends them along with the rest.
      printers.reconnector.start()
      // Last of the shop's own work to be set going. Like the calls above it isn't awaited, so the
      // callback returns without waiting for it.
      background.beginSoon()
      // From here on code is compiled when it first runs: the day's first sales take a fifth less.
      setFlagsFromString('--always-sparkplug')
    }),
    settings: new SettingsService(db),
    paymentMethods: new PaymentMethodRepository(db),
    shop: identity,
    printers: new PrinterCalls(db, printers, receipts),
    logo: new LogoService(db, identity, config.documents),
    labels: new LabelCalls(documents, identity, printers),
    catalogue: new CatalogueCalls(db),
    products: new ProductCalls(db, new ProductPhotos(config.support)),
    packs: new PackCalls(db),
    categories: new CategoryCalls(db),
    reviews: new ReviewCalls(db),
    sampleData: new SampleDataRemover(db),
    feedNotices: new FeedNoticeCalls(),
    customers: new CustomerCalls(db),
    credits: new CreditCalls(db, new SaleRepository(db), identity, documents),
    insurance: new InsuranceRepository(db),
    insurerBills: new InsurerBillCalls(db, new SaleRepository(db), identity, documents),
    cart: new CartCalls(db),
    promotions: new PromotionCalls(db),
    duty: new DutyPeriodsRepository(db),
    equivalents: new EquivalentFinder(db),
    prescriptions: new PrescriptionCalls(db, background, documents, identity),
    patients: new PatientCalls(db),
    suppliers: new SuppliersRepository(db),
    purchases: new PurchasingRepository(db),
    receptionCorrections: new ReceptionCorrection(db),
    receptionCancellations: new ReceptionCancellation(db),
    supplierPaymentRevocations: new SupplierPaymentRevocation(db),
    supplierOrders: new SupplierOrderRepository(db, identity, documents),
    orderSuggestions: new OrderSuggestionCalls(background),
    narcotics: new NarcoticsCalls(db, background, documents, identity),
    recordedAnswers: new RecordedAnswers(db),
    // In the order in which they ask.
    sales: new SaleCalls(db, coverFromDatabase(db), [
      refuseClosedSession(registers),
      new DiningStep(db),
      new QuoteStep(db),
      new CartStep(db),
      new PreSaleChecks(db),
      new CreditStep(db),
      new CoverageStep(db),
      new VoucherStep(db, monnaie, vouchers, voucherPayments),
      new ReceiptStep(db, receipts, vouchers),
      updateSessionTotals(registers),
    ]),
    salesHistory: new SalesHistory(db),
    cancellations: new SaleCancellation(db),
    invoices: new SaleInvoices(db, identity, documents),
    returns: new ReturnRepository(db),
    quotes: new QuoteRepository(db, identity, documents),
    receipts: new ReceiptCalls(db, printers, vouchers),
    lots: new LotCalls(db, new MedicineRepository(db), new ProductRepository(db)),
    inventories: new InventoryRepository(db),
    earlierCounts: new EarlierCounts(db),
    missing: new MissingRequestRepository(db, new ProductRepository(db)),
    sync: new SyncCalls(db, sync),
    monnaie: new MonnaieCalls(monnaie, vouchers, voucherPayments),
    repairs: new RepairCalls(db, new UnlockCodes(preferences), identity, printers, documents),
    restaurant: new RestaurantSettingsRepository(db),
    diningRoom: new DiningRoomRepository(db),
    dining: new DiningCalls(db, identity, printers, documents),
    till: new TillCalls(db, registers, printers),
    backups: new BackupService(backups, background, otherData.replaceDatabase, config),
    tillReset: new TillResetService(db, backups, otherData.beginAnew),
    updates: new UpdateNotifier(config.updateSite),
    dashboard: new DashboardCalls(db, background),
    reports: new ReportCalls(background, identity, documents, config.documents),
  }
}

/**
 * Derived from the object above, so a service added there is known here at once, and a key or
 * method that changes shows up as a type error in the code that uses this type.
 */
export type Services = ReturnType<typeof createServices>
