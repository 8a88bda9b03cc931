CREATE OR REPLACE FUNCTION fold_words(words text) RETURNS text LANGUAGE sql IMMUTABLE PARALLEL SAFE AS $$
	-- A text of single bytes has nothing to fold. Signs without a counterpart, at the end of the list, are left out.
	SELECT CASE WHEN octet_length(words) = length(words) THEN lower(words)
	ELSE normalize(lower(translate(regexp_replace(normalize(words, NFD), '[\u0300-\u036f]', '', 'g'),
		'ØøŁłĐđÐðĦħŦŧı'
			|| E'\u2018\u2019\u201a\u201b\u2032\u02b9\u02bb\u02bc\u02bd\u00b4\u055a\uff07'
			|| E'\u201c\u201d\u201e\u201f\u00ab\u00bb'
			|| E'\u2010\u2011\u2012\u2013\u2014\u2015\u2212\ufe58\ufe63\uff0d'
			|| E'\u00a0\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a\u202f\u205f\u3000'
			|| E'\u00ad\u200b\u200c\u200d\u200e\u200f\u202a\u202b\u202c\u202d\u202e\u2060\u2066\u2067\u2068\u2069\ufeff',
		'oollddddhhtti' || repeat('''', 12) || repeat('"', 6) || repeat('-', 10) || repeat(' ', 15))), NFC) END
$$;--> statement-breakpoint
-- Setting a column to itself works out its folded copy again, for the few rows whose copy is another now.
UPDATE "concern" SET "text" = "text" WHERE "search_text" <> fold_words("text");--> statement-breakpoint
UPDATE "customer" SET "account_number" = "account_number", "business_name" = "business_name"
WHERE "search_account_number" <> fold_words(coalesce("account_number", ''))
	OR "search_business_name" <> fold_words(coalesce("business_name", ''));--> statement-breakpoint
UPDATE "customer_alert" SET "text" = "text" WHERE "search_text" <> fold_words(coalesce("text", ''));--> statement-breakpoint
UPDATE "customer_note" SET "text" = "text" WHERE "search_text" <> fold_words(coalesce("text", ''));--> statement-breakpoint
UPDATE "social_post" SET "text" = "text" WHERE "search_text" <> fold_words(coalesce("text", ''));--> statement-breakpoint
UPDATE "account" SET "user_name" = "user_name" WHERE "search_name" <> fold_words("user_name");--> statement-breakpoint
UPDATE "person" SET "first_name" = "first_name", "last_name" = "last_name", "email" = "email", "city" = "city"
WHERE "search_first_name" <> fold_words(coalesce("first_name", ''))
	OR "search_last_name" <> fold_words(coalesce("last_name", ''))
	OR "search_email" <> fold_words(coalesce("email", ''))
	OR "search_city" <> fold_words(coalesce("city", ''));
