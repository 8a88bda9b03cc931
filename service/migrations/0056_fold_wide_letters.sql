CREATE OR REPLACE FUNCTION fold_words(words text) RETURNS text LANGUAGE sql IMMUTABLE PARALLEL SAFE AS $$
	-- A text of single bytes has nothing to fold. Signs without a counterpart, at the end of the list, are left out.
	SELECT CASE WHEN octet_length(words) = length(words) THEN lower(words)
	ELSE normalize(lower(translate(regexp_replace(normalize(words, NFD), '[\u0300-\u036f]', '', 'g'),
		'ØøŁłĐđÐðĦħŦŧı'
			|| 'ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺ'
			|| 'ａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ'
			|| '０１２３４５６７８９＃（）＋．／＠'
			|| E'\u2018\u2019\u201a\u201b\u2032\u02b9\u02bb\u02bc\u02bd\u00b4\u055a\uff07'
			|| E'\u201c\u201d\u201e\u201f\u00ab\u00bb'
			|| E'\u2010\u2011\u2012\u2013\u2014\u2015\u2212\ufe58\ufe63\uff0d'
			|| E'\u00a0\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a\u202f\u205f\u3000'
			|| E'\u00ad\u200b\u200c\u200d\u200e\u200f\u202a\u202b\u202c\u202d\u202e\u2060\u2066\u2067\u2068\u2069\ufeff',
		'oollddddhhtti' || repeat('abcdefghijklmnopqrstuvwxyz', 2) || '0123456789#()+./@'
			|| repeat('''', 12) || repeat('"', 6) || repeat('-', 10) || repeat(' ', 15))), NFC) END
$$;--> statement-breakpoint
-- Setting a column to itself works out its folded copy again. That of a text without a wide sign stays as it is.
-- The triggers would take each report for a changed one.
DO $$
DECLARE
	source record;
BEGIN
	FOR source IN
		SELECT * FROM (VALUES
			('concern', 'text'), ('concern_entry', 'text'), ('concern_response', 'comment'),
			('notice', 'title'), ('notice', 'text'),
			('category', 'name'), ('incident_location', 'name'), ('department', 'name'), ('report_action', 'name'),
			('lookup_label', 'text'), ('account', 'user_name'),
			('person', 'first_name'), ('person', 'last_name'), ('person', 'email'), ('person', 'city'),
			('customer', 'account_number'), ('customer', 'business_name'),
			('customer_alert', 'text'), ('customer_note', 'text'), ('social_post', 'text')
		) texts (place, words)
	LOOP
		EXECUTE format('ALTER TABLE %I DISABLE TRIGGER USER', source.place);
		EXECUTE format('UPDATE %1$I SET %2$I = %2$I WHERE %2$I ~ ''[０-９Ａ-Ｚａ-ｚ＃（）＋．／＠]''', source.place, source.words);
		EXECUTE format('ALTER TABLE %I ENABLE TRIGGER USER', source.place);
	END LOOP;
END $$;
