CREATE TABLE "restaurant_slug" (
	"slug" text PRIMARY KEY NOT NULL,
	"shop" text NOT NULL
);
--> statement-breakpoint
CREATE INDEX "restaurant_slug_shop_index" ON "restaurant_slug" USING btree ("shop");