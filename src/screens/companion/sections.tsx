import { dateTimeText, dmy } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import styles from "./companion.module.css";
import type { PhoneApp } from "./usePhoneApp.ts";

interface Part {
  app: PhoneApp;
}

export function Home({ app }: Part) {
  const { dashboard } = app.lists;
  if (!dashboard) return <EmptyText>Aaj ke figures aa rahe hain</EmptyText>;
  return (
    <div className={styles.scroll}>
      <StatStrip label="Today">
        <InkStat
          label="Today's sales"
          amount={dashboard.todaySales}
          parts={[
            ["Cash", formatInr(dashboard.todayCash)],
            ["UPI", formatInr(dashboard.todayUpi)],
          ]}
        />
        <StatCard label="Bills" value={String(dashboard.todayInvoicesCount)} />
        <StatCard label="Baaki lena" value={formatInr(dashboard.totalReceivables)} />
        <StatCard label="Stock value" value={formatInr(dashboard.stockValue)} />
        <StatCard label="Gross margin" value={`${dashboard.grossMarginPct}%`} />
      </StatStrip>
      <h2>Recent invoices</h2>
      <Invoices invoices={dashboard.recentInvoices} />
    </div>
  );
}

const Invoices = ({ invoices }: { invoices: PhoneApp["lists"]["sales"] }) =>
  invoices.length === 0 ? (
    <EmptyText>Abhi koi invoice nahi hai</EmptyText>
  ) : (
    <VirtualList items={invoices} keyOf={({ id }) => id} label="Invoices">
      {({ customerSnapshot, invoiceNumber, createdAt, summary }) => (
        <ListRow
          name={customerSnapshot.customerName}
          beside={invoiceNumber}
          findsByBeside
          time={dateTimeText(createdAt)}
          amount={formatInr(summary.netPayable)}
        />
      )}
    </VirtualList>
  );

export function Sales({ app: { lists, lastSale } }: Part) {
  return (
    <div className={styles.scroll}>
      {lastSale && (
        <ListRow
          name={lastSale.customerSnapshot.customerName}
          beside={lastSale.invoiceNumber}
          findsByBeside
          time={dateTimeText(lastSale.createdAt)}
          badge={<StateBadge tone="yellow">Not saved</StateBadge>}
          amount={formatInr(lastSale.summary.netPayable)}
        />
      )}
      <Invoices invoices={lists.sales} />
    </div>
  );
}

export function Products({ app }: Part) {
  const { products } = app.lists;
  if (products.length === 0) return <EmptyText>Catalogue mein abhi koi product nahi hai</EmptyText>;
  return (
    <div className={styles.scroll}>
      <VirtualList items={products} keyOf={({ id }) => id} label="Products">
        {(product) => (
          <ListRow
            name={product.name}
            details={`${product.sku} · ${product.unitCode}`}
            amount={formatInr(product.sellingPrice)}
            tools={<RowTool label="Add" hint="Add to cart" of={product.name} onClick={() => app.add(product)} />}
          />
        )}
      </VirtualList>
    </div>
  );
}

export function Customers({ app: { lists } }: Part) {
  if (lists.customers.length === 0) return <EmptyText>Abhi koi customer nahi hai</EmptyText>;
  return (
    <div className={styles.scroll}>
      <VirtualList items={lists.customers} keyOf={({ id }) => id} label="Customers">
        {({ name, mobile, companyName }) => (
          <ListRow name={name} details={[companyName, mobile].filter(Boolean).join(" · ")} />
        )}
      </VirtualList>
    </div>
  );
}

export function Dues({ app: { lists } }: Part) {
  const open = lists.dues.filter(({ outstandingAmount }) => outstandingAmount > 0);
  if (open.length === 0) return <EmptyText>Kisi ka kuch baaki nahi hai</EmptyText>;
  return (
    <div className={styles.scroll}>
      <VirtualList items={open} keyOf={({ id }) => id} label="Baaki">
        {(due) => (
          <ListRow
            name={due.customerName}
            beside={due.invoiceNumber}
            details={due.daysOverdue > 0 ? `${due.daysOverdue} days late` : `Due ${dmy(due.dueDate)}`}
            amount={formatInr(due.outstandingAmount)}
            amountTone="due"
          />
        )}
      </VirtualList>
    </div>
  );
}

export function Orders({ app: { lists } }: Part) {
  if (lists.orders.length === 0) return <EmptyText>Abhi koi restaurant order nahi hai</EmptyText>;
  return (
    <div className={styles.scroll}>
      {lists.orders.map((order) => (
        <ListRow
          key={order.orderId}
          name={order.orderNumber}
          time={dateTimeText(order.createdAt)}
          badge={<StateBadge>{order.orderStatus}</StateBadge>}
        />
      ))}
    </div>
  );
}

export function News({ app }: Part) {
  if (app.lists.news.length === 0) return <EmptyText>Abhi koi alert nahi hai</EmptyText>;
  return (
    <div className={styles.scroll}>
      {app.lists.news.map(({ id, title, body, timestamp, isRead }) => (
        <ListRow
          key={id}
          name={title}
          details={body}
          wrapsDetails
          time={dateTimeText(timestamp)}
          {...(!isRead && {
            badge: <StateBadge tone="accent">New</StateBadge>,
            tools: <RowTool label="Padh liya" hint="Mark as read" of={title} onClick={() => void app.readNews(id)} />,
          })}
        />
      ))}
    </div>
  );
}
